import { fieldsOf, isOk, listOf, textOf } from '@/core/answer'
import { wholeExecutionRecord, type ExecutionRecord } from '@/core/executionRecords'
import { httpGet, httpPut } from '@/core/request'
import { session } from '@/core/session'

/** The background tasks of an account as the server knows them. */
export async function getExecutionRecordList(userId = session.accountId): Promise<ExecutionRecord[]> {
  if (!userId) return []
  const answer = await httpGet('/ai/list', { userId })
  return isOk(answer) ? listOf(fieldsOf(answer).data).map(wholeExecutionRecord) : []
}

/** The conversation that a task belongs to; the task's own id where nobody knows it. */
export async function resolveExecutionMemoryId(id: string | number, memoryId?: string | number): Promise<string> {
  if (textOf(memoryId)) return textOf(memoryId)
  const records = await getExecutionRecordList().catch(() => [])
  return records.find(record => record.id === String(id))?.memoryId || String(id)
}

/** Lets the server make what a failed task could not. Resolves with its answer, rejects with its refusal. */
export async function regenerateLongConversation(id: string): Promise<unknown> {
  const answer = await httpPut('/ai/longconversation/reGenerate', { id }, undefined, true)
  if (!isOk(answer)) throw answer
  return answer
}
