import {
  getConversationHistorySession,
  getConversationLogList,
  getExecuteTaskHistorySession,
  isSecretaryTalk,
  type ConversationLogEntry,
} from '@/api/conversations'
import { textOf } from '@/core/answer'
import { filterConversationContents } from './records'
import type { StoredConversation, StoredEntry } from '@/features/conversation/types'

/** The proactive secretary always talks in the same conversation. */
export const SECRETARY_MEMORY_ID = '9999'

/** The entry of a conversation in the history; empty when it has none. */
export async function findLogId(memoryId?: string): Promise<string> {
  const log = memoryId ? await getConversationLogList() : []
  const isMeant = (entry: ConversationLogEntry) =>
    entry.memoryId === memoryId || (memoryId === SECRETARY_MEMORY_ID && isSecretaryTalk(entry))
  return log.find(isMeant)?.id ?? ''
}

/** Finds what the server keeps of a conversation; rejects when that is nothing. */
export async function fetchStored(entry: StoredEntry): Promise<StoredConversation> {
  const { executeTaskId, contents } = entry
  const id = entry.id || (contents || executeTaskId ? '' : await findLogId(entry.memoryId))
  const session = contents
    ? entry
    : await (executeTaskId ? getExecuteTaskHistorySession(executeTaskId) : getConversationHistorySession(id, true))
  const memoryId = isSecretaryTalk(session) ? SECRETARY_MEMORY_ID : textOf(session.memoryId, entry.memoryId, id, executeTaskId)
  return { ...entry, ...session, id, memoryId, contents: filterConversationContents(session.contents) }
}
