import { RECORD_TYPES } from '@/api/conversations'
import { numberOf, textOf, type Fields } from '@/core/answer'
import type { Conversation, Message, Question } from '@/features/conversation/types'
import { isPrice } from '@/features/generation/orders'
import { isOnline } from '@/platform/device'
import { within } from '@/platform/pause'
import { fetchStored } from './fetchStored'
import { timesAsked } from './unsentQuestions'

/** How long to wait for the stored conversation, in milliseconds. */
const PATIENCE = 10_000

const isAnswer = ({ type, messageSource }: Fields): boolean =>
  numberOf(type) !== RECORD_TYPES.payment && textOf(messageSource).toLowerCase() !== 'proactive'

/**
 * Whether the stored conversation ends with the question above a message: then what answers it there, which may be empty.
 * Its price answers it until the user has agreed to that. Undefined when something else was asked after it, the server does not
 * have it, or cannot be reached.
 */
export async function lookUp(
  { id, logId, messages }: Conversation,
  { text: asked, isAgreed }: Question,
  reply: Message,
): Promise<string | undefined> {
  if (!isOnline()) return undefined
  const stored = await within(PATIENCE, fetchStored({ id: logId, memoryId: id })).catch(() => undefined)
  const contents = stored?.contents ?? []
  const questions = contents.filter(({ role }) => role === 'USER')
  const isSame = ({ content }: Fields) => textOf(content) === asked.trim()
  // The same may have been asked before, here or on another phone.
  const place = messages.findIndex(({ id }) => id === reply.id)
  const isIt = questions.filter(isSame).length === timesAsked(messages.slice(0, place), asked)
  if (!isIt || !questions.length || !isSame(questions.at(-1)!)) return undefined
  const answers = contents
    .slice(contents.lastIndexOf(questions.at(-1)!) + 1)
    .filter(record => isAnswer(record) || (!isAgreed && isPrice(record)))
  return answers.length ? JSON.stringify(answers) : ''
}
