import { getConversationLogList, type ConversationLogEntry } from '@/api/conversations'
import { fieldsOf, textOf } from '@/core/answer'
import { storage } from '@/platform/storage'

const KEY = 'longConversationLastSession'

export const saveLastSession = (session: { id?: string; memoryId: string; selectedType?: number }): void =>
  void storage.set(KEY, session)
export const clearLastSession = (): void => storage.remove(KEY)

/** The conversation that the user was in last, as the history lists it. */
export async function findLastSession(): Promise<ConversationLogEntry | undefined> {
  const memoryId = textOf(fieldsOf(storage.get(KEY)).memoryId)
  return memoryId ? (await getConversationLogList()).find(entry => entry.memoryId === memoryId) : undefined
}
