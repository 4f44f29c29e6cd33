import { onScopeDispose, watch } from 'vue'
import { getConversationLogList, type ConversationLogEntry } from '@/api/conversations'
import { fieldsOf, textOf } from '@/core/answer'
import { leaveHandOffs } from '@/features/conversation/handOff'
import type { ConversationPage } from '@/features/conversation/types'
import { storage } from '@/platform/storage'

const KEY = 'longConversationLastSession'

/** Remembers the conversation that the user is in, once something was said there. Whoever leaves in the midst of an answer finds back to it. */
export function rememberLastSession(talk: ConversationPage): void {
  watch(
    () => (talk.conversation.messages.length ? talk.conversation.id : ''),
    memoryId => (memoryId ? storage.set(KEY, { memoryId }) : storage.remove(KEY)),
  )
  onScopeDispose(() => talk.canStop && leaveHandOffs({ restoreLastLongConversationOnBack: true }))
}

export async function findLastSession(): Promise<ConversationLogEntry | undefined> {
  const memoryId = textOf(fieldsOf(storage.get(KEY)).memoryId)
  return memoryId ? (await getConversationLogList()).find(entry => entry.memoryId === memoryId) : undefined
}
