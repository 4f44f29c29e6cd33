import { RECORD_TYPES } from '@/api/conversations'
import { numberOf, textOf, type Fields } from '@/core/answer'
import { isPrice } from '@/features/conversation/prices'
import { isFollowed } from '@/features/conversation/turnState'
import type { Conversation, Turn } from '@/features/conversation/types'
import { timesAsked, turnAsking } from './identity'
import { keptTurns } from './keptTurns'
import { isProactive, readStoredAnswer } from './records'
import { announcesTask } from './storedMessages'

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
/** Empty for all that is no answer. The word that a task begins comes beside one. */
const wordsOf = (record: Fields): string =>
  ANSWERS.includes(numberOf(record.type)) && !isProactive(record) && !announcesTask(record)
    ? compact(readStoredAnswer(record))
    : ''

export interface StoredAnswer {
  record: Fields
  words: string
}

/** A question as the server has it, with what stands behind it and what the phone knows of it. */
export interface StoredTurn {
  asked: string
  question?: Fields
  records: Fields[]
  /** Those among the records. */
  answers: StoredAnswer[]
  /** The same on the phone. */
  shown?: Turn
  /** How its answer begins, where it was asked on this phone. */
  begins: string
  /** It may have an answer of which this phone has heard too little to know it. */
  isOpen: boolean
}

export function readTurns(records: readonly Fields[], conversation: Pick<Conversation, 'id' | 'turns'>): StoredTurn[] {
  const kept = keptTurns().filter(({ memoryId }) => memoryId === conversation.id)
  const questions: { sent: { text: string } }[] = []
  const stored: StoredTurn[] = [{ asked: '', records: [], answers: [], begins: '', isOpen: false }]
  for (const record of records) {
    if (record.role !== 'USER') {
      const turn = stored.at(-1)!
      const words = wordsOf(record)
      turn.records.push(record)
      if (words) turn.answers.push({ record, words })
      // It stands in place of the answer.
      if (isPrice(record)) turn.isOpen = false
      continue
    }
    const asked = textOf(record.content)
    questions.push({ sent: { text: asked } })
    const times = timesAsked(questions, asked)
    const shown = turnAsking(asked, times, conversation)
    const known = kept.find(turn => turn.asked.text === asked && turn.times === times)
    const begins = shown?.begins || known?.begins || ''
    const hasFailed = !!shown?.begunAt && shown.state === 'over' && !shown.newestAnswer()
    // Of an answer that is followed here, the phone hears before it is stored.
    const isFollowedHere = !!shown && isFollowed(shown)
    stored.push({
      asked,
      question: record,
      records: [],
      answers: [],
      shown,
      begins,
      isOpen: begins.length < LEAST && !hasFailed && !isFollowedHere && (shown ?? known)?.state !== 'stopped',
    })
  }
  return stored
}
