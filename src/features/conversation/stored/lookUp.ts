import { RECORD_TYPES } from '@/api/conversations'
import { numberOf, textOf, type Fields } from '@/core/answer'
import type { Conversation, Question, Turn } from '@/features/conversation/types'
import { isPrice } from '@/features/generation/orders'
import { isOnline } from '@/platform/device'
import { within } from '@/platform/pause'
import { fetchStored } from './fetchStored'
import { inTurns } from './inTurns'
import { timesUntil } from './keptTurns'

/** How long to wait for the stored conversation, in milliseconds. */
const PATIENCE = 10_000

const isAnswer = ({ type, messageSource }: Fields): boolean =>
  numberOf(type) !== RECORD_TYPES.payment && textOf(messageSource).toLowerCase() !== 'proactive'

/**
 * Whether the stored conversation ends with the question of a turn: then what answers it there, which may be empty.
 * Its price answers it until the user has agreed to that. Undefined when something else was asked after it, the server does not
 * have it, or cannot be reached.
 */
export async function lookUp(
  conversation: Conversation,
  { text: asked, isAgreed }: Question,
  turn: Turn,
): Promise<string | undefined> {
  if (!isOnline()) return undefined
  const { id: memoryId, logId: id } = conversation
  const stored = await within(PATIENCE, fetchStored({ id, memoryId })).catch(() => undefined)
  const contents = inTurns(stored?.contents ?? [], conversation)
  const questions = contents.filter(({ role }) => role === 'USER')
  const isSame = ({ content }: Fields) => textOf(content) === asked.trim()
  // The same may have been asked before, here or on another phone.
  const isIt = questions.filter(isSame).length === timesUntil(turn, conversation, asked)
  if (!isIt || !questions.length || !isSame(questions.at(-1)!)) return undefined
  const answers = contents
    .slice(contents.lastIndexOf(questions.at(-1)!) + 1)
    .filter(record => isAnswer(record) || (!isAgreed && isPrice(record)))
  return answers.length ? JSON.stringify(answers) : ''
}
