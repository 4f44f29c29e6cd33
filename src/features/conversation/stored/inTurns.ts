import { RECORD_TYPES } from '@/api/conversations'
import { numberOf, textOf, type Fields } from '@/core/answer'
import type { Conversation, Message } from '@/features/conversation/types'
import { keptTurns, timesAsked } from './keptTurns'
import { isProactive, readStoredAnswer } from './records'

/** So much of an answer tells it from all others, in characters without white space. Less than `LEAST` may be the same for many. */
const MOST = 40
const LEAST = 5

type Words = Pick<ReturnType<typeof readStoredAnswer>, 'thinkContent' | 'resultContent'>
export const beginningOf = ({ thinkContent, resultContent }: Words): string =>
  (thinkContent + resultContent).replace(/\s/g, '').slice(0, MOST)

/** How the answer among these messages begins; empty before its first word. */
export function beginningIn(replies: readonly Pick<Message, 'parts'>[]): string {
  const answer = replies.flatMap(({ parts }) => parts).find(part => part.kind === 'answer')
  return answer ? beginningOf(answer) : ''
}

const ANSWERS: readonly number[] = [RECORD_TYPES.plainAnswer, RECORD_TYPES.answer, RECORD_TYPES.items]
const wordsOf = (record: Fields): string =>
  ANSWERS.includes(numberOf(record.type)) && !isProactive(record) ? beginningOf(readStoredAnswer(record)) : ''

interface StoredTurn {
  /** Those that stand there, and those that belong there. */
  records: Fields[]
  own: Fields[]
  /** How the phone knows its answer to begin. */
  begins: string
  /** The phone has not heard the answer yet, but it may be stored. */
  isAwaited?: boolean
  isAnswered?: boolean
}

/**
 * The records of a conversation, each behind its own question. None names that, and the server stores an answer when it is over: where
 * the user has asked on meanwhile, both answers stand behind the second question, in the order of their ends. The phone that has asked
 * knows them by their first words.
 */
export function inTurns(records: readonly Fields[], { id, turns }: Pick<Conversation, 'id' | 'turns'>): Fields[] {
  const kept = keptTurns().filter(({ memoryId }) => memoryId === id)
  const asked: { sent: { text: string } }[] = []
  const stored: StoredTurn[] = [{ records: [], own: [], begins: '' }]
  for (const record of records) {
    if (record.role !== 'USER') {
      stored.at(-1)!.records.push(record)
      continue
    }
    const text = textOf(record.content)
    asked.push({ sent: { text } })
    const times = timesAsked(asked, text)
    const shown = turns.filter(({ question }) => question?.sent?.text === text)[times - 1]
    const known = kept.find(turn => turn.asked.text === text && turn.times === times)
    const isAwaited = shown ? shown.state === 'unheard' : known?.begins === '' && !known.state
    stored.push({
      records: [],
      own: [record],
      begins: known?.begins || beginningIn(shown?.replies ?? []),
      isAwaited,
    })
  }

  stored.forEach((turn, i) => {
    const homeOf = (words: string): StoredTurn => {
      if (turn.begins && words.startsWith(turn.begins)) return turn
      const open = stored.slice(0, i).filter(({ isAnswered, begins }) => !isAnswered && words.startsWith(begins))
      const known = open.find(({ begins }) => begins.length >= LEAST)
      // As long as the phone has no word of this turn's own answer, it may be this one, but for a price in its place.
      const isForeign = turn.begins || turn.own.some(({ type }) => numberOf(type) === RECORD_TYPES.payment)
      return known ?? (isForeign ? open.find(({ isAwaited }) => isAwaited) : undefined) ?? turn
    }
    let home = turn
    for (const record of turn.records) {
      const words = wordsOf(record)
      // What else an answer has brought stands behind it.
      if (words) {
        home = homeOf(words)
        home.isAnswered = true
      }
      home.own.push(record)
    }
  })
  return stored.flatMap(({ own }) => own)
}
