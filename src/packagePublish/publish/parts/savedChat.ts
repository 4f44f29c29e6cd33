import { livingConversation, whenIdle } from '@/features/conversation/livingConversations'
import { keptOf } from '@/features/conversation/stored/keptTurns'
import { openUnsentTalk } from '@/features/conversation/stored/unsentQuestions'
import { PATIENCE } from '@/features/conversation/turn'
import type { Conversation, ConversationPage, Message, NewMessage } from '@/features/conversation/types'
import { usePage } from '@/platform/pages'
import { storage } from '@/platform/storage'

/** The research that the user has left; for a day it goes on where it was. */
interface SavedChat {
  chatList: (NewMessage & Pick<Message, 'state'>)[]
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

/** Puts back what the phone has of it. Questions that have not gone out are left to those who know how to send them. */
function fill(conversation: Conversation, chatList: NewMessage[]): void {
  conversation.sync(chatList)
  for (const turn of conversation.turns.filter(one => keptOf(conversation, one)?.state === 'unsent').reverse()) {
    const { question, replies } = turn
    for (const message of replies.filter(({ parts }) => parts.every(({ kind }) => kind === 'notice')))
      conversation.remove(message)
    conversation.remove(question!)
  }
}

export async function restoreChat(talk: ConversationPage): Promise<void> {
  const { chatList = [], memoryId, mode, timestamp = 0 } = storage.get<Partial<SavedChat>>(KEY) ?? {}
  const until = timestamp + PATIENCE
  const isOld = !memoryId || !chatList.length || Date.now() - timestamp >= DAY
  if (isOld || usePage().query.unsentIn) return openUnsentTalk(talk)
  const conversation = livingConversation(memoryId)
  // An answer may still be coming where the user left it.
  if (!conversation.messages.length) {
    fill(conversation, chatList)
    const isHalf = chatList.at(-1)?.state !== 'done' && until > Date.now()
    if (isHalf) Object.assign(conversation.lastTurn, { state: 'unheard', search: { until } })
  }
  if ((await talk.open({ memoryId, contents: [] })) && mode) talk.mode = mode
  // The server may know more of it.
  talk.reload()
}
