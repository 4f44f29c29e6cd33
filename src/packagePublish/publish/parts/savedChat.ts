import { whenIdle } from '@/features/conversation/livingConversations'
import { PATIENCE } from '@/features/conversation/turn'
import type { ConversationPage, NewMessage } from '@/features/conversation/types'
import { storage } from '@/platform/storage'

/** The research that the user has left; for a day it goes on where it was. */
interface SavedChat {
  chatList: NewMessage[]
  memoryId: string
  mode: string
  timestamp: number
}
const KEY = 'researchDebateChatData'
const DAY = 86_400_000

export function saveChat({ conversation, mode }: ConversationPage): void {
  const { messages: chatList, id: memoryId } = conversation
  const save = () => storage.set(KEY, { chatList, memoryId, mode, timestamp: Date.now() })
  save()
  // Unless the user has begun anew meanwhile.
  whenIdle(conversation, () => storage.get<SavedChat>(KEY)?.memoryId === memoryId && save(), PATIENCE)
}

export const forgetChat = (): void => storage.remove(KEY)

export async function restoreChat(page: ConversationPage): Promise<void> {
  const { chatList = [], memoryId, mode, timestamp = 0 } = storage.get<Partial<SavedChat>>(KEY) ?? {}
  if (!memoryId || !chatList.length || Date.now() - timestamp >= DAY) return
  const isOpen = await page.open({ memoryId, contents: [] })
  if (isOpen && mode) page.mode = mode
  // An answer may still be coming where the user left it.
  if (isOpen && !page.conversation.messages.length) page.conversation.sync(chatList)
}
