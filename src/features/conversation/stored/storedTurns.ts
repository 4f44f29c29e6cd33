import { RECORD_TYPES } from '@/api/conversations'
import { numberOf, textOf, type Fields } from '@/core/answer'
import { isPrice } from '@/features/conversation/prices'
import type { Conversation, Turn } from '@/features/conversation/types'
import { keptTurns, timesAsked } from './keptTurns'
import { isProactive, readStoredAnswer } from './records'

/** So much of an answer tells it from all others, in characters without white space. Less than `LEAST` may be the same for many. */
const MOST = 40
export const LEAST = 5
/** What an answer is about shows in its first characters. */
const ENOUGH = 2000

type Words = Pick<ReturnType<typeof readStoredAnswer>, 'thinkContent' | 'resultContent'>
const compact = ({ thinkContent, resultContent }: Words): string =>
  (thinkContent + resultContent).slice(0, ENOUGH).replace(/\s/g, '')
export const beginningOf = (answer: Words): string => compact(answer).slice(0, MOST)

const ANSWERS: readonly number[] = [RECORD_TYPES.plainAnswer, RECORD_TYPES.answer, RECORD_TYPES.items]
/** What an answer says; empty for all other records. */
export const wordsOf = (record: Fields): string =>
  ANSWERS.includes(numberOf(record.type)) && !isProactive(record) ? compact(readStoredAnswer(record)) : ''

/** A question as the server has it, with what stands behind it and what the phone knows of it. */
export interface StoredTurn {
  /** Among the others. */
  place: number
  asked: string
  question?: Fields
  records: Fields[]
  /** The same on the phone. */
  shown?: Turn
  /** How its answer begins, where it was asked on this phone. */
  begins: string
  /** This phone has asked, and has yet to hear enough of the answer. */
  isAwaited: boolean
  /** Nobody waits for an answer, or there is a price in its place. */
  isClosed: boolean
}

export function readTurns(records: readonly Fields[], { id, turns }: Pick<Conversation, 'id' | 'turns'>): StoredTurn[] {
  const kept = keptTurns().filter(({ memoryId }) => memoryId === id)
  const questions: { sent: { text: string } }[] = []
  const stored: StoredTurn[] = [{ place: 0, asked: '', records: [], begins: '', isAwaited: false, isClosed: true }]
  for (const record of records) {
    if (record.role !== 'USER') {
      const turn = stored.at(-1)!
      turn.records.push(record)
      turn.isClosed ||= isPrice(record)
      continue
    }
    const asked = textOf(record.content)
    questions.push({ sent: { text: asked } })
    const times = timesAsked(questions, asked)
    const shown = turns.filter(({ question }) => question?.sent?.text === asked)[times - 1]
    const known = kept.find(turn => turn.asked.text === asked && turn.times === times)
    const begins = shown?.begins || known?.begins || ''
    // One that has failed is no longer waited for.
    const isExpected = ({ state, newestAnswer }: Turn) => state === 'unheard' || (state === 'over' && !!newestAnswer())
    const isOurs = shown?.begunAt ? isExpected(shown) : known?.begins !== undefined
    stored.push({
      place: stored.length,
      asked,
      question: record,
      records: [],
      shown,
      begins,
      isAwaited: isOurs && begins.length < LEAST,
      isClosed: (shown ?? known)?.state === 'stopped',
    })
  }
  return stored
}
