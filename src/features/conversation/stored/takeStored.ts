import type { Fields } from '@/core/answer'
import type { Conversation, ConversationRules, NewMessage, SentQuestion } from '@/features/conversation/types'
import { PATIENCE, questionOf, showFailure } from '@/features/conversation/turn'
import { awaitsAnswer } from './endedQuestions'
import { rebuildMessagesFromHistory } from './storedMessages'
import { forgetStored, missingQuestions } from './unsentQuestions'

export const lastQuestion = (messages: readonly NewMessage[]): SentQuestion | undefined =>
  messages.findLast(({ role }) => role === 'user')?.sent

/** Says behind all messages why a question has no answer, and lets the user ask it again. */
export function addFailure(
  conversation: Conversation,
  sent: SentQuestion,
  rules: ConversationRules,
  reason: string,
  isStored = false,
): void {
  const message = conversation.add({ role: 'ai', parts: [] })
  showFailure(reason, { conversation, message, question: questionOf(sent), rules }, isStored)
}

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
  const { messages } = conversation
  const last = messages.at(-1)
  const isAnswered = stored.at(-1)?.role === 'ai' && lastQuestion(stored)?.text === lastQuestion(messages)?.text
  // Asked on another phone, or before the app was closed. Of all others the phone knows itself what has become.
  const isAskedElsewhere = last?.role === 'user' && !known.has(last)
  const until = time + PATIENCE
  if (isAnswered) conversation.missing = undefined
  else if (isAskedElsewhere && until > Date.now() && awaitsAnswer(conversation)) conversation.missing = { until }

  forgetStored(conversation.id, stored)
  for (const question of missingQuestions(conversation)) {
    conversation.add(question)
    addFailure(conversation, question.sent!, rules, '这个问题还没有发出去。')
  }
}
