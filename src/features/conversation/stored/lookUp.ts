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
 * Whether the stored conversation ends with the question of a turn: then what answers it there, which may be empty. Its price answers it
 * until the user has agreed to that. `isLast`: nothing of another turn stands behind it, so it can be replaced. Undefined when something
 * else was asked after it, the server does not have it, or cannot be reached.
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
  const isSame = ({ content }: Fields) => textOf(content) === asked.trim()
  // The same may have been asked before, here or on another phone.
  const isIt = questions.filter(isSame).length === timesUntil(turn, conversation, asked)
  const last = questions.at(-1)
  if (!isIt || !last || !isSame(last)) return undefined
  const own = contents.slice(contents.lastIndexOf(last) + 1)
  const answers = own.filter(record => isAnswer(record) || (!isAgreed && isPrice(record)))
  return {
    answers: answers.length ? JSON.stringify(answers) : '',
    isLast: records.slice(records.lastIndexOf(last) + 1).every(record => own.includes(record)),
  }
}
