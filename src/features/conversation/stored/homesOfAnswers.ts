import type { Fields } from '@/core/answer'
import { LEAST, type StoredAnswer, type StoredTurn } from './storedTurns'

/** How much of a question an answer takes up, by pairs of characters. */
function likeness({ asked }: StoredTurn, { words }: StoredAnswer): number {
  const pairs = Array.from(asked.slice(1), (next, i) => asked[i]! + next)
  return pairs.filter(pair => words.includes(pair)).length / (pairs.length || 1)
}

/**
 * The turn of each answer. The server stores an answer when it is over, so that it may stand behind a later question.
 *
 * - The phone that has asked knows it by its first words.
 * - Where more answers stand behind a question than it can have, they are shared out among the questions before them, each to the one that
 *   it is most about. Without any sign, all stays where it is, unless this phone waits for an answer of which it has heard nothing.
 */
export function homesOfAnswers(stored: readonly StoredTurn[]): Map<Fields, StoredTurn> {
  const homes = new Map<Fields, StoredTurn>()
  const answered = new Set<StoredTurn>()
  const isLeft = ({ record }: StoredAnswer) => !homes.has(record)
  function settle(answer: StoredAnswer, turn: StoredTurn) {
    if (!isLeft(answer) || answered.has(turn)) return
    homes.set(answer.record, turn)
    answered.add(turn)
  }

  stored.forEach(({ answers }, place) => {
    for (const answer of answers) {
      const isIts = ({ begins }: StoredTurn) =>
        begins === answer.words || (begins.length >= LEAST && answer.words.startsWith(begins))
      const turn = stored.slice(0, place + 1).findLast(asked => !answered.has(asked) && isIts(asked))
      if (turn) settle(answer, turn)
    }
  })

  const isOpen = (turn: StoredTurn) => turn.isOpen && !answered.has(turn)
  const tooManyIn = (turn: StoredTurn) => turn.answers.filter(isLeft).length - Number(isOpen(turn))
  /**
   * Whoever asks before the answer has come leaves "ask ask answer ask answer answer". Back from the last answers, this finds the question
   * with which it began, and tells how many answers are left over.
   */
  function runUpTo(last: number): { run: StoredTurn[]; tooMany: number } {
    let [first, tooMany] = [last, tooManyIn(stored[last]!)]
    const isShifted = tooMany > 0
    while (first > 0 && (tooMany > 0 || (isShifted && !stored[first - 1]!.answers.length))) tooMany += tooManyIn(stored[--first]!)
    return { run: stored.slice(first, last + 1), tooMany }
  }

  // The longest runs come first: others may lie within them.
  for (let last = stored.length - 1; last >= 0; last--) {
    const { run, tooMany } = runUpTo(last)
    const pairs = run
      .flatMap(({ answers }, place) => {
        const questions = run.slice(0, place + 1).filter(isOpen)
        return answers
          .filter(isLeft)
          .flatMap(answer => questions.map(asked => ({ answer, asked, share: likeness(asked, answer) })))
      })
      // Where there are as many of both, the last ones left belong together.
      .filter(({ asked, share }) => asked.shown?.begunAt || tooMany === 0 || (tooMany < 0 && share))
      .sort((one, other) => other.share - one.share)
    if (!pairs.some(({ asked, share }) => share || asked.shown?.begunAt)) continue
    for (const { answer, asked } of pairs) settle(answer, asked)
  }
  for (const turn of stored) for (const { record } of turn.answers.filter(isLeft)) homes.set(record, turn)
  return homes
}
