import { RECORD_TYPES } from '@/api/conversations'
import { fieldsOf, jsonOf, numberOf, textOf, type Fields } from '@/core/answer'
import { isPrice, readPrice, typeOf } from '@/features/conversation/prices'
import { waitsForWork } from '@/features/conversation/tasks'
import type { Conversation, Message, Part, Turn } from '@/features/conversation/types'
import { kindOfOrder, kindOfTask } from '@/features/generation/kinds'
import { keptTurns, timesAsked } from './keptTurns'
import { isProactive, readStoredAnswer } from './records'

/** So much of an answer tells it from all others, in characters without white space. Less than `LEAST` may be the same for many. */
const MOST = 40
const LEAST = 5

type Words = Pick<ReturnType<typeof readStoredAnswer>, 'thinkContent' | 'resultContent'>
const compact = ({ thinkContent, resultContent }: Words): string => (thinkContent + resultContent).replace(/\s/g, '')
export const beginningOf = (answer: Words): string => compact(answer).slice(0, MOST)

/** How the answer among these messages begins; empty before its first word. */
export function beginningIn(replies: readonly Pick<Message, 'parts'>[]): string {
  const answer = replies.flatMap(({ parts }) => parts).find(part => part.kind === 'answer')
  return answer ? beginningOf(answer) : ''
}

interface StoredTurn {
  asked: string
  /** Those that stand there, and those that belong there. */
  records: Fields[]
  own: Fields[]
  /** The same on the phone. */
  shown?: Turn
  /** How the phone knows its answer to begin. */
  begins: string
  /** The phone has not heard the answer yet, but it may be stored. */
  isAwaited?: boolean
  /** The user wants no answer. */
  isStopped?: boolean
  isAnswered?: boolean
}

/** The turns as the server has them, with what the phone knows of each. */
function readTurns(records: readonly Fields[], { id, turns }: Pick<Conversation, 'id' | 'turns'>): StoredTurn[] {
  const kept = keptTurns().filter(({ memoryId }) => memoryId === id)
  const questions: { sent: { text: string } }[] = []
  const stored: StoredTurn[] = [{ asked: '', records: [], own: [], begins: '' }]
  for (const record of records) {
    if (record.role !== 'USER') {
      stored.at(-1)!.records.push(record)
      continue
    }
    const asked = textOf(record.content)
    questions.push({ sent: { text: asked } })
    const times = timesAsked(questions, asked)
    const shown = turns.filter(({ question }) => question?.sent?.text === asked)[times - 1]
    const known = kept.find(turn => turn.asked.text === asked && turn.times === times)
    stored.push({
      asked,
      records: [],
      own: [record],
      shown,
      begins: known?.begins || beginningIn(shown?.replies ?? []),
      isAwaited: shown ? shown.state === 'unheard' : known?.begins === '' && !known.state,
      isStopped: (shown ?? known)?.state === 'stopped',
    })
  }
  return stored
}

const ANSWERS: readonly number[] = [RECORD_TYPES.plainAnswer, RECORD_TYPES.answer, RECORD_TYPES.items]
const wordsOf = (record: Fields): string =>
  ANSWERS.includes(numberOf(record.type)) && !isProactive(record) ? compact(readStoredAnswer(record)) : ''

/** How much of a question an answer takes up, by pairs of characters. */
function likeness({ asked }: StoredTurn, words: string): number {
  const pairs = Array.from(asked.slice(1), (next, i) => asked[i]! + next)
  return pairs.filter(pair => words.includes(pair)).length / (pairs.length || 1)
}
const likest = (turns: readonly StoredTurn[], words: string): StoredTurn | undefined =>
  turns.toSorted((one, other) => likeness(other, words) - likeness(one, words))[0]

/** The turn that an answer belongs to, which stands in this one. */
function homeOfAnswer(words: string, turn: StoredTurn, earlier: readonly StoredTurn[]): StoredTurn {
  if (turn.begins && words.startsWith(turn.begins)) return turn
  const open = earlier.filter(({ isAnswered, begins }) => !isAnswered && words.startsWith(begins))
  const known = open.find(({ begins }) => begins.length >= LEAST || begins === words)
  if (known) return known
  // As long as the phone has no word of this turn's own answer, it may be this one, but for a price in its place.
  const isForeign = turn.begins || turn.records.some(isPrice)
  const awaited = isForeign ? open.filter(({ isAwaited }) => isAwaited) : []
  if (awaited.length) return likest(awaited, words)!
  const isAlone = turn.records.filter(wordsOf).length < 2
  return isAlone ? turn : likest([turn, ...open.filter(({ isStopped }) => !isStopped)], words)!
}

const dataOf = (record: Fields): Fields => ({ ...record, ...fieldsOf(jsonOf(record.data)) })
const ANALYSES: readonly number[] = [RECORD_TYPES.analysis, RECORD_TYPES.analysisVersions, RECORD_TYPES.analysisVersion]

/** What the server sells, as it is offered in a record, and as it was made. */
const offeredIn = (record: Fields) =>
  typeOf(record) === RECORD_TYPES.order ? kindOfOrder(readPrice(dataOf(record)).bizType).service : undefined
function madeIn(record: Fields) {
  if (ANALYSES.includes(numberOf(record.type))) return kindOfOrder('10').service
  return record.fileTaskProgressVo ? kindOfTask(fieldsOf(record.fileTaskProgressVo).type).service : undefined
}

/** The turn in which it was ordered, where the phone has it, or by its offer. */
function homeOfWork(record: Fields, turns: readonly StoredTurn[]): StoredTurn | undefined {
  const made = madeIn(record)
  if (!made) return undefined
  const id = textOf(fieldsOf(record.fileTaskProgressVo).id, dataOf(record).taskId)
  const isIt = (part: Part) => ('task' in part ? part.task?.id : part.kind === 'analysis' && part.analysis.taskId) === id
  const isOffer = ({ own, shown }: StoredTurn) => {
    const step = own.findLast(other => offeredIn(other) === made || madeIn(other) === made)
    return !!step && !madeIn(step) && (!shown || waitsForWork(shown))
  }
  return turns.find(({ shown }) => shown?.replies.some(({ parts }) => parts.some(isIt))) ?? turns.findLast(isOffer)
}

/**
 * The records of a conversation, each behind its own question. None names that, and the server stores all in the order in which it comes:
 * where the user has asked on meanwhile, both answers stand behind the second question.
 *
 * - The phone that has asked knows the answers by their first words. Another one goes by what they say, where a question has more than
 *   one answer and another has none.
 * - What else an answer has brought stands behind it.
 * - What was ordered stands below its offer.
 */
export function inTurns(records: readonly Fields[], conversation: Pick<Conversation, 'id' | 'turns'>): Fields[] {
  const stored = readTurns(records, conversation)
  stored.forEach((turn, i) => {
    let home = turn
    for (const record of turn.records) {
      const words = wordsOf(record)
      if (words) {
        home = homeOfAnswer(words, turn, stored.slice(0, i))
        home.isAnswered = true
      }
      const place = homeOfWork(record, stored.slice(0, i + 1)) ?? home
      place.own.push(record)
    }
  })
  return stored.flatMap(({ own }) => own)
}
