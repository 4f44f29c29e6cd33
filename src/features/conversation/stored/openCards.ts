import type { Conversation, Part, PartKind } from '@/features/conversation/types'
import { keep, keptOf } from './keptTurns'

/** By these cards the user goes on with the agent. The server does not store them. */
const KINDS: readonly PartKind[] = ['questions', 'offer', 'project', 'team', 'teams', 'tasks', 'plans', 'nextStep', 'createdPlan']
/** Once the user has gone on by one, there is another question, or the server has stored what they wanted. */
const TAKEN = ['taken', 'confirmed', 'isConfirmed']

/** The open cards under the newest answer, as JSON. */
export const openCards = (conversation: Conversation): string =>
  JSON.stringify(conversation.lastTurn.newestAnswer()?.parts.filter(({ kind }) => KINDS.includes(kind)) ?? [], (name, value) =>
    TAKEN.includes(name) ? undefined : value,
  )

/** They outlive the app. */
export const keepOpenCards = (conversation: Conversation, cards: string): void =>
  keep(conversation, conversation.lastTurn, { cards: cards === '[]' ? undefined : cards })

/** Puts them back under an answer that has come without them. */
export function restoreOpenCards(conversation: Conversation): void {
  if (!conversation.lastTurn.newestAnswer() || openCards(conversation) !== '[]') return
  const cards: Part[] = JSON.parse(keptOf(conversation, conversation.lastTurn)?.cards ?? '[]')
  cards.forEach(card => conversation.lastTurn.attach(card))
}
