import { RECORD_TYPES } from '@/api/conversations'
import { fieldsOf, jsonOf, numberOf, textOf, type Fields } from '@/core/answer'
import { isPrice, readPrice, typeOf } from '@/features/conversation/prices'
import { waitsForWork } from '@/features/conversation/tasks'
import type { Conversation, Part, Turn } from '@/features/conversation/types'
import { kindOfOrder, kindOfTask } from '@/features/generation/kinds'
import { keptTurns, timesAsked } from './keptTurns'
import { isFollowed } from './mergeTurns'
import { isProactive, readStoredAnswer } from './records'

/** So much of an answer tells it from all others, in characters without white space. Less than `LEAST` may be the same for many. */
const MOST = 40
const LEAST = 5

type Words = Pick<ReturnType<typeof readStoredAnswer>, 'thinkContent' | 'resultContent'>
const compact = ({ thinkContent, resultContent }: Words): string => (thinkContent + resultContent).replace(/\s/g, '')
export const beginningOf = (answer: Words): string => compact(answer).slice(0, MOST)

interface StoredTurn {
  asked: string
  /** Those that stand there, and those that belong there. */
  records: Fields[]
  own: Fields[]
  /** The same on the phone. */
  shown?: Turn
  /** How its answer begins, where it was asked on this phone. */
  begins: string
  /** The phone has asked, and has yet to hear the first word. */
  isAwaited: boolean
  /** Nobody waits for an answer, or there is a price in its place. */
  isClosed: boolean
}

/** The turns as the server has them, with what the phone knows of each. */
function readTurns(records: readonly Fields[], { id, turns }: Pick<Conversation, 'id' | 'turns'>): StoredTurn[] {
  const kept = keptTurns().filter(({ memoryId }) => memoryId === id)
  const questions: { sent: { text: string } }[] = []
  const stored: StoredTurn[] = [{ asked: '', records: [], own: [], begins: '', isAwaited: false, isClosed: true }]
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
    const isOurs = shown?.begunAt ? !isFollowed(shown) : known?.begins !== undefined
    const isClosed = (shown ?? known)?.state === 'stopped'
    stored.push({ asked, records: [], own: [record], shown, begins, isAwaited: isOurs && begins.length < LEAST, isClosed })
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

/**
 * The turns of the answers that do not stand in their own. The phone that has asked knows them by their first words. Where several answers
 * stand behind one question all the same, and questions before it have none, each goes to the one that it is about.
 */
function findHomes(stored: readonly StoredTurn[]): Map<Fields, StoredTurn> {
  const homes = new Map<Fields, StoredTurn>()
  const answered = new Set<StoredTurn>()
  const settle = (answer: Fields, turn: StoredTurn) => {
    if (homes.has(answer) || answered.has(turn)) return
    homes.set(answer, turn)
    answered.add(turn)
  }
  const answers = stored.map(({ records }, place) =>
    records.flatMap(record => (wordsOf(record) ? { record, words: wordsOf(record), place } : [])),
  )
  for (const { record, words, place } of answers.flat()) {
    const isKnown = ({ begins }: StoredTurn) => (begins.length >= LEAST || begins === words) && words.startsWith(begins)
    const turn = stored.slice(0, place + 1).findLast(turn => isKnown(turn) && !answered.has(turn))
    if (turn) settle(record, turn)
  }

  const unknown = answers.map(there => there.filter(({ record }) => !homes.has(record)))
  const isOpen = (turn: StoredTurn) => !turn.isClosed && turn.begins.length < LEAST && !answered.has(turn)
  const surplus = (place: number) => unknown[place]!.length - Number(isOpen(stored[place]!))
  // The longest runs first: a question may be answered after several others.
  for (let last = stored.length - 1; last > 0; last--) {
    let first = last
    let tooMany = surplus(last)
    if (tooMany <= 0) continue
    while (tooMany > 0 && first > 1) tooMany += surplus(--first)
    const isRun = !tooMany
    const questions = stored.slice(0, last + 1).filter((turn, i) => isOpen(turn) && (turn.isAwaited || (isRun && i >= first)))
    const pairs = unknown
      .slice(isRun ? first : last, last + 1)
      .flat()
      .flatMap(({ record, words, place }) =>
        questions
          .filter(turn => stored.indexOf(turn) <= place && words.startsWith(turn.begins))
          .map(turn => ({ record, turn, share: likeness(turn, words), isAwaited: turn.isAwaited })),
      )
      .sort((one, other) => other.share - one.share)
    if (pairs.some(({ share, isAwaited }) => share || isAwaited)) pairs.forEach(({ record, turn }) => settle(record, turn))
  }
  return homes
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
 * where the user has asked on meanwhile, both answers stand behind the second question. What else an answer has brought stands behind it,
 * and what was ordered belongs below its offer.
 */
export function inTurns(records: readonly Fields[], conversation: Pick<Conversation, 'id' | 'turns'>): Fields[] {
  const stored = readTurns(records, conversation)
  const homes = findHomes(stored)
  stored.forEach((turn, i) => {
    let home = turn
    for (const record of turn.records) {
      if (wordsOf(record)) home = homes.get(record) ?? turn
      const place = homeOfWork(record, stored.slice(0, i + 1)) ?? home
      place.own.push(record)
    }
  })
  return stored.flatMap(({ own }) => own)
}
