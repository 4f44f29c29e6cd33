import { fieldsOf, rowsOf, textOf } from '@/core/answer'
import { executionRecords, replaceExecutionRecords, wholeExecutionRecord, type ExecutionRecord } from '@/core/executionRecords'
import { httpGet, httpPut } from '@/core/request'
import { session } from '@/core/session'

/** The `type` of tasks that make the full credit report of a company. */
export const CREDIT_REPORT = '47'

/** The background tasks of the account as the server knows them. Rejects when it does not tell. */
export async function getExecutionRecordList(options?: { unasked: true }): Promise<ExecutionRecord[]> {
  const userId = session.accountId
  if (!userId) return []
  const answer = await httpGet('/ai/list', { userId }, { ...options, accept: { zero: true } })
  return rowsOf(fieldsOf(answer).data).map(wholeExecutionRecord)
}

/**
 * Brings the app's list of background tasks up to date. What was heard of them meanwhile is newer than the answer. `unasked`: the app
 * wants to know, not the user.
 */
export async function loadExecutionRecords(options?: { unasked: true }): Promise<readonly ExecutionRecord[]> {
  const before = executionRecords.value
  const listed = await getExecutionRecordList(options)
  const news = executionRecords.value.filter(record => !before.includes(record))
  const newsOf = ({ id }: ExecutionRecord) => news.find(record => record.id === id)
  const isNew = ({ id }: ExecutionRecord) => !listed.some(known => known.id === id)
  replaceExecutionRecords([...news.filter(isNew), ...listed.map(record => newsOf(record) ?? record)])
  return executionRecords.value
}

/** The conversation that a task belongs to; the task's own id where nobody knows it. */
export async function resolveExecutionMemoryId(id: string | number, memoryId?: string | number): Promise<string> {
  if (textOf(memoryId)) return textOf(memoryId)
  const records = await getExecutionRecordList().catch(() => [])
  return records.find(record => record.id === String(id))?.memoryId || String(id)
}

/** Lets the server make what a failed task could not. Resolves with its answer, rejects with its refusal. */
export async function regenerateLongConversation(id: string): Promise<unknown> {
  return httpPut('/ai/longconversation/reGenerate', { id }, { silent: true, accept: true })
}
