import { storage } from '@/platform/storage'
import type { Conversation, Part, PartKind } from '@/features/conversation/types'
import { markOf } from './endedQuestions'

/** By these cards the user goes on with the agent. The server does not store them. */
const KINDS: readonly PartKind[] = ['offer', 'project', 'team', 'teams', 'tasks', 'plans', 'nextStep', 'createdPlan']
/** Once the user has gone on by one, there is another question, or the server has stored what they wanted. */
const TAKEN = ['taken', 'confirmed', 'isConfirmed']

/** The cards under the last answers, as JSON. */
const KEY = 'openCards'
const MOST = 10
const kept = (): { mark: string; cards: string }[] => storage.get(KEY) ?? []

/** The open cards under the newest answer, as JSON. */
export const openCards = (conversation: Conversation): string =>
  JSON.stringify(conversation.newestAnswer()?.parts.filter(({ kind }) => KINDS.includes(kind)) ?? [], (name, value) =>
    TAKEN.includes(name) ? undefined : value,
  )

/** They outlive the app. */
export function keepOpenCards(conversation: Conversation, cards: string): void {
  const mark = markOf(conversation)
  const others = kept().filter(known => known.mark !== mark)
  storage.set(KEY, cards === '[]' ? others : [...others, { mark, cards }].slice(-MOST))
}

/** Puts them back under an answer that has come without them. */
export function restoreOpenCards(conversation: Conversation): void {
  if (!conversation.newestAnswer() || openCards(conversation) !== '[]') return
  const mark = markOf(conversation)
  const cards: Part[] = JSON.parse(kept().find(known => known.mark === mark)?.cards ?? '[]')
  cards.forEach(conversation.attach)
}
