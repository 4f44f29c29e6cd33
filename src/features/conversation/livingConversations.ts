import { watch } from 'vue'
import { onSessionEnd } from '@/core/sessionLife'
import { currentPage, usePage, type Page } from '@/platform/pages'
import { createConversation } from './conversation'
import { isFollowed } from './turnState'
import type { Conversation, ConversationPage } from './types'

/** All that were opened since the user signed in: the phone may know more of them than the server. */
const living = new Set<Conversation>()
onSessionEnd(() => living.clear())

/** A conversation is one object, however often it is opened, also while something goes on in it that no page shows. */
export function livingConversation(id?: string): Conversation {
  const conversation = [...living].findLast(known => known.id === id) ?? createConversation(id)
  living.add(conversation)
  return conversation
}

const shownOn = new WeakMap<Page, () => Conversation>()
/** `shown` tells the conversation on the calling page's screen. */
export const noteShown = (shown: () => Conversation): unknown => shownOn.set(usePage(), shown)
export const conversationInFront = (): Conversation | undefined => shownOn.get(currentPage()!)?.()

/** What the user has deleted begins anew when it is opened again. */
export const forgetConversation = (id: string): void => living.forEach(known => known.id === id && living.delete(known))

/** Nothing was said there, but for the agent's welcome. */
export const isNew = ({ messages }: Conversation): boolean => messages.every(({ origin }) => origin === 'welcome')

/** Nothing forbids to ask, or to offer something. */
export const isIdle = ({ activities }: Conversation): boolean => ![...activities].some(({ refusal }) => refusal)

/** The answer to a question is awaited or written here. */
export const isAnswering = ({ turns }: Conversation): boolean => turns.some(isFollowed)

/** Runs once the conversation is idle, or when the patience is over, in milliseconds. */
export function whenIdle(conversation: Conversation, run: () => unknown, patience = 30_000): void {
  if (isIdle(conversation)) return void run()
  const go = () => {
    stopWatching()
    clearTimeout(timer)
    run()
  }
  const stopWatching = watch(() => isIdle(conversation), go)
  const timer = setTimeout(go, patience)
}

/** For what is said to the conversation on the page: nothing where the user has gone on to another one meanwhile. */
export function whenPageIdle(talk: Pick<ConversationPage, 'conversation'>, run: () => unknown, patience?: number): void {
  const { conversation } = talk
  whenIdle(conversation, () => talk.conversation === conversation && run(), patience)
}
