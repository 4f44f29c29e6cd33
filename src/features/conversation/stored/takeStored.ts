import type { Fields } from '@/core/answer'
import type { Conversation, ConversationRules, Message, NewMessage, SentQuestion, TurnRules } from '@/features/conversation/types'
import { PATIENCE, questionOf, showFailure } from '@/features/conversation/turn'
import { restoreOpenCards } from './openCards'
import { endings } from './questionNotes'
import { rebuildMessagesFromHistory } from './storedMessages'
import { forgetStored, isIgnoredIn, missingQuestions, unsentMessages } from './unsentQuestions'

export const lastQuestion = (messages: readonly NewMessage[]): SentQuestion | undefined =>
  messages.findLast(({ role }) => role === 'user')?.sent

/** Says behind all messages, or before one, why a question has no answer, and lets the user ask it again. */
export function addFailure(
  conversation: Conversation,
  sent: SentQuestion,
  rules: TurnRules,
  reason: string,
  before?: Message,
): void {
  const message = conversation.add({ role: 'ai', parts: [] }, before)
  showFailure(reason, { conversation, message, question: questionOf(sent), rules })
}

/** What the agent says by itself answers nothing. */
const isInTurn = ({ origin }: NewMessage): boolean => origin !== 'proactive'

/**
 * Shows what the server has stored of the conversation. `time`: when the last of it came, as the answer to that may still be on its
 * way. Questions that never reached the server can be asked again.
 */
export function takeStored(
  conversation: Conversation,
  contents: readonly Fields[],
  rules: ConversationRules,
  time = Date.now(),
): void {
  const stored = rebuildMessagesFromHistory(contents, rules.records, rules.restore)
  const known = new Set(conversation.messages)
  conversation.sync(stored)
  restoreOpenCards(conversation)
  const { messages } = conversation
  const last = messages.findLast(isInTurn)
  const isAnswered = stored.findLast(isInTurn)?.role === 'ai' && lastQuestion(stored)?.text === lastQuestion(messages)?.text
  // Asked on another phone, or before the app was closed. Of all others the phone knows itself what has become.
  const isAskedElsewhere = last?.role === 'user' && !known.has(last)
  const until = time + PATIENCE
  const ending = endings.of(conversation)
  if (isAnswered) conversation.missing = undefined
  else if (isAskedElsewhere && ending?.isWanted) addFailure(conversation, last.sent!, rules, '已停止生成')
  else if (isAskedElsewhere && until > Date.now() && !ending) conversation.missing = { until }

  forgetStored(conversation.id, stored)
  const unsent = '这个问题还没有发出去。'
  for (const question of unsentMessages(conversation).filter(isIgnoredIn(conversation))) {
    addFailure(conversation, question.sent!, rules, unsent, messages[messages.indexOf(question) + 1])
  }
  for (const question of missingQuestions(conversation)) {
    conversation.add(question)
    addFailure(conversation, question.sent!, rules, unsent)
  }
}
