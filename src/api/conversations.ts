import {
  accepted,
  answerMessage,
  dataOf,
  fieldsOf,
  firstOf,
  isOk,
  numberOf,
  rowsOf,
  textOf,
  timeOf,
  type Fields,
} from '@/core/answer'
import { httpDelete, httpGet, httpPost, httpPut } from '@/core/request'
import { session } from '@/core/session'

/** What kind of talk it is, as the history numbers them in `selectedType`. Talks that make something stand in `GENERATION_KINDS`. */
export const TALK_TYPES = {
  usual: 1,
  planning: 2,
  publishing: 3,
  research: 4,
  decision: 5,
  deepThinking: 6,
  secretary: 8,
} as const

/** What a record of a stored talk holds, by its `type`. Those from 13 on have the number of the push that brought them. */
export const RECORD_TYPES = {
  /** Also where a record names no type. */
  plainAnswer: 0,
  /** Its thoughts and web pages stand in fields of their own. */
  answer: 1,
  items: 2,
  /** Pictures, or a video. */
  media: 3,
  analysis: 4,
  researchReport: 5,
  order: 13,
  /** What an answer costs. */
  payment: 14,
  /** The server names no type for background tasks. */
  task: 16,
  analysisVersions: 22,
  analysisVersion: 23,
  company: 47,
} as const

/** An entry of the user's history: one talk with the AI. */
export interface ConversationLogEntry {
  id: string
  /** The agent service's id of the conversation. */
  memoryId: string
  title: string
  /** One of `TALK_TYPES`, which tells the AI page that it belongs to. */
  selectedType: number
  /** When its last message came, in milliseconds; 0 when the server does not say. */
  time: number
  /** Its last words, as far as the server sends them. */
  preview: string
}

/** The talk that the secretary begins by itself. */
export const isSecretaryTalk = ({ selectedType }: Partial<Pick<ConversationLogEntry, 'selectedType'>>): boolean =>
  selectedType === TALK_TYPES.secretary

const readLogEntry = (row: Fields): ConversationLogEntry => ({
  id: textOf(row.id),
  memoryId: textOf(row.memoryId, row.id),
  // It begins as the first question was sent, which may hold separators that have no shape.
  title: textOf(row.title).replace(/\p{Cc}+/gu, ' '),
  selectedType: numberOf(row.selectedType),
  time: timeOf(row.time),
  preview: textOf(row.content, row.lastContent, row.summary),
})

export const getConversationLogList = async (): Promise<ConversationLogEntry[]> =>
  rowsOf(fieldsOf(await httpGet('/ai/conversation-log/list')).data).map(readLogEntry)

/** A stored talk. */
interface ConversationSession {
  /** One record for each message, as the server keeps them. */
  contents: unknown[]
  /** Empty when the server does not say. */
  memoryId: string
  selectedType: number
}

/** Rejects with the answer when that holds no talk. */
function readSession(answer: unknown): ConversationSession {
  const data = dataOf(answer)
  if (!isOk(answer) || !firstOf(data.contents, data.selectedType)) throw answer
  return { contents: rowsOf(data.contents), memoryId: textOf(data.memoryId), selectedType: numberOf(data.selectedType) }
}

export const getConversationHistorySession = async (id: string, silent = false): Promise<ConversationSession> =>
  readSession(await httpGet('/ai/conversation-log/historySession', { id }, { silent }))

/** The talk that a background task came out of. */
export const getExecuteTaskHistorySession = async (taskId: string): Promise<ConversationSession> =>
  readSession(await httpGet('/ai/conversation-log/executeTaskHistorySession', { taskId }, { silent: true }))

export const renameConversationLog = (id: string, name: string): Promise<unknown> =>
  httpPut('/ai/conversation-log/rename', { id, name }, { sets: `conversation/${id}` })

export const deleteConversationLogs = (ids: string[]): Promise<unknown> => httpDelete('/ai/conversation-log/deletes', ids)

export interface SupplementAnswer {
  question: string
  value: string
}

/** Stores what the user answered to the agent's questions; resolves with the agent's word to it. */
export async function saveLongConversation(body: {
  questions: SupplementAnswer[]
  memoryId: string
  type: number
  selectType: number
}): Promise<string> {
  const answer = await httpPost('/ai/longconversation/save', body, { silent: true })
  return textOf(fieldsOf(accepted(answer)).data)
}

/** Lets the server look for something to remind the user of. Nobody waits for it. */
export function inspectUserMessage(text: string): void {
  const userId = session.accountId
  if (!text.trim() || !userId) return
  httpPost('/heartbeat/reminders/inspect-message', { userId, text, role: 'user' }, { silent: true }).catch(() => undefined)
}

/**
 * Lets the server make a file in the background; `type` is what it sells, `creditCode` the company that a report is about.
 * Resolves with what it has to say beyond "done", rejects with its refusal.
 */
export async function generateConversationFile(order: {
  memoryId: string
  type: string
  name?: string
  creditCode?: string
}): Promise<string> {
  const { memoryId, type, name, creditCode } = order
  const body = { memoryId, type, name: name || undefined, creditCode: creditCode || undefined }
  const path = '/ai/longconversation/generateFile'
  const answer = await httpPost(path, body, { silent: true, accept: { absent: true } })
  const word = answerMessage(answer)
  return /^(?:操作成功|success|ok)$/i.test(word) ? '' : word
}

/** The user wants what the agent has offered to make. Resolves with the server's word to it. */
export const confirmGeneration = async (memoryId: string, fileType: number): Promise<string> =>
  answerMessage(await httpPost('/ai/longconversation/confirm', { memoryId, fileType }, { silent: true }))
