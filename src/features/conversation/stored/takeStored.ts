import type { Fields } from '@/core/answer'
import { PATIENCE, questionOf, showFailure } from '@/features/conversation/turn'
import { isFollowed } from '@/features/conversation/turnState'
import type { Conversation, ConversationRules, Message, NewMessage, Turn, TurnRules } from '@/features/conversation/types'
import { timesAsked } from './identity'
import { inTurns } from './inTurns'
import { forgetUnsent, keptOf, keptTurns } from './keptTurns'
import { restoreOpenCards } from './openCards'
import { rebuildMessagesFromHistory } from './storedMessages'

/** Says below a question why it has no answer, and lets the user ask it again. */
export function addFailure(conversation: Conversation, turn: Turn, rules: TurnRules, reason: string): void {
  const { sent } = turn.question ?? {}
  if (!sent) return
  const message = turn.add({ parts: [] })
  showFailure(reason, { conversation, message, question: questionOf(sent), rules })
}

/** Nothing answers it yet. What the agent says by itself is no answer. */
const isUnanswered = ({ question, replies }: Turn): boolean => !!question && replies.every(({ origin }) => origin === 'proactive')

/**
 * Shows what the server has stored of the conversation. `time`: when the last of it came, as the answer to that may still be on its
 * way. Questions that never reached the server can be asked again. Answers what is stored, in the order of its questions.
 */
export function takeStored(
  conversation: Conversation,
  contents: readonly Fields[],
  rules: ConversationRules,
  time = Date.now(),
): NewMessage[] {
  const { id, turns } = conversation
  const known = new Set(turns.map(turn => turn.id))
  const records = contents.map((record, i) => ({ ...record, place: i + 1 }))
  const stored = rebuildMessagesFromHistory(inTurns(records, conversation), rules.records, rules.restore)
  const unsent = turns.filter(({ state }) => state === 'unsent')
  conversation.sync(stored)
  // The service had these after all, and may be at their answers.
  for (const turn of unsent.filter(({ state }) => state === 'over')) {
    turn.replies = turn.replies.filter(({ parts }) => !parts.every(part => 'retry' in part && part.retry))
    if (isUnanswered(turn)) Object.assign(turn, { state: 'unheard', search: { until: Date.now() + PATIENCE } })
  }
  forgetUnsent(conversation, stored)
  // A restart of the app has taken unsent ones from the screen.
  const questions = (): Message[] => turns.flatMap(({ question }) => question ?? [])
  for (const { memoryId, state, asked, parts, times } of keptTurns())
    if (memoryId === id && state === 'unsent' && timesAsked(questions(), asked.text) < times)
      conversation.addTurn({ parts, sent: asked })

  for (const turn of turns) {
    if (isFollowed(turn) || !isUnanswered(turn)) continue
    const { state, isWanted } = keptOf(conversation, turn) ?? {}
    const until = time + PATIENCE
    if (state === 'unsent') {
      turn.state = 'unsent'
      addFailure(conversation, turn, rules, '这个问题还没有发出去。')
    } else if (turn === conversation.lastTurn && !known.has(turn.id)) {
      // Asked on another phone, or before the app was closed. Of all others the phone knows itself what has become.
      if (isWanted) addFailure(conversation, turn, rules, '已停止生成')
      else if (until > Date.now() && !state) Object.assign(turn, { state: 'unheard', search: { until } })
    }
  }
  restoreOpenCards(conversation)
  return stored
}
