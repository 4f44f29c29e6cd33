import { RECORD_TYPES } from '@/api/conversations'
import { numberOf, textOf, type Fields } from '@/core/answer'
import { isPrice } from '@/features/conversation/prices'
import type { Conversation, Question, Turn } from '@/features/conversation/types'
import { isOnline } from '@/platform/device'
import { inTime } from '@/platform/pause'
import { fetchStored } from './fetchStored'
import { timesUntil } from './identity'
import { inTurns } from './inTurns'
import { isProactive } from './records'

/** How long to wait for the stored conversation, in milliseconds. */
const PATIENCE = 10_000

const isAnswer = (record: Fields): boolean => numberOf(record.type) !== RECORD_TYPES.payment && !isProactive(record)

/**
 * What the server has of the question of a turn: what answers it there, which may be empty. Its price answers it until the user has agreed
 * to that. `isLast`: nothing of another turn stands behind it, so it can be replaced. Undefined when the server does not have it, or cannot
 * be reached.
 */
export async function lookUp(
  conversation: Conversation,
  { text: asked, isAgreed }: Question,
  turn: Turn,
): Promise<{ answers: string; isLast: boolean } | undefined> {
  if (!isOnline()) return undefined
  const { id: memoryId, logId: id } = conversation
  const stored = await inTime(PATIENCE, fetchStored({ id, memoryId }))
  const records = stored?.contents ?? []
  const contents = inTurns(records, conversation)
  const questions = contents.filter(({ role }) => role === 'USER')
  const same = questions.filter(({ content }) => textOf(content) === asked.trim())
  const question = same.at(-1)
  // The same may have been asked before, here or on another phone.
  if (!question || same.length !== timesUntil(turn, conversation, asked)) return undefined
  const next = questions[questions.indexOf(question) + 1]
  const own = contents.slice(contents.indexOf(question) + 1, next && contents.indexOf(next))
  const answers = own.filter(record => isAnswer(record) || (!isAgreed && isPrice(record)))
  return {
    answers: answers.length ? JSON.stringify(answers) : '',
    isLast: records.slice(records.indexOf(question) + 1).every(record => own.includes(record)),
  }
}
