import { watch } from 'vue'
import { onSessionEnd } from '@/core/session'
import type { Conversation } from './types'

/** Those in which something goes on, also when no page shows them. */
export const atWork = new Set<Conversation>()

/** Those that show more than the server stores of them. */
const kept = new Set<Conversation>()
export const keepConversation = (conversation: Conversation): void => void kept.add(conversation)
export const releaseConversation = (conversation: Conversation): void => void kept.delete(conversation)

onSessionEnd(() => {
  atWork.clear()
  kept.clear()
})

/** Whether the server has nothing to add to what a living conversation shows. */
export const knowsMoreThanServer = (conversation: Conversation): boolean =>
  conversation.activities.size > 0 || kept.has(conversation)

/** What each open page holds. */
const held = new Set<() => readonly Conversation[]>()

/** Call the answer when the page is gone. */
export function holdConversations(hold: () => readonly Conversation[]): () => void {
  held.add(hold)
  return () => held.delete(hold)
}

/** A conversation is one object, however often it is opened: the one of a page, one in which something goes on, or a kept one. */
export const findLivingConversation = (id: string): Conversation | undefined =>
  [...[...held].flatMap(hold => hold()), ...atWork, ...kept].find(conversation => conversation.id === id)

/** Nothing forbids to ask, or to offer something. */
export const isIdle = ({ activities }: Conversation): boolean => ![...activities].some(({ refusal }) => refusal)

/** Runs once the conversation is idle, or when the patience is over, in milliseconds. */
export function whenIdle(conversation: Conversation, run: () => void, patience = 30_000): void {
  if (isIdle(conversation)) return run()
  const go = () => {
    stopWatching()
    clearTimeout(timer)
    run()
  }
  const stopWatching = watch(() => isIdle(conversation), go)
  const timer = setTimeout(go, patience)
}
