import type { Fields } from '@/core/answer'
import { isFollowed } from './mergeTurns'
import { LEAST, wordsOf, type StoredTurn } from './storedTurns'

const isFollowedHere = ({ shown }: StoredTurn): boolean => !!shown && isFollowed(shown)

/** How much of a question an answer takes up, by pairs of characters. */
function likeness({ asked }: StoredTurn, words: string): number {
  const pairs = Array.from(asked.slice(1), (next, i) => asked[i]! + next)
  return pairs.filter(pair => words.includes(pair)).length / (pairs.length || 1)
}

/**
 * The turn of each answer. The server stores an answer when it is over, so that it may stand behind a later question.
 *
 * - The phone that has asked knows it by its first words.
 * - Where more answers stand behind a question than it can have, they are shared out among the questions without one, each to the one
 *   that it is most about.
 */
export function homesOfAnswers(stored: readonly StoredTurn[]): Map<Fields, StoredTurn> {
  const homes = new Map<Fields, StoredTurn>()
  const answered = new Set<StoredTurn>()
  function settle(answer: Fields, turn: StoredTurn) {
    if (homes.has(answer) || answered.has(turn)) return
    homes.set(answer, turn)
    answered.add(turn)
  }
  const answers = stored.map(({ records, place }) =>
    records.map(record => ({ record, words: wordsOf(record), place })).filter(({ words }) => words),
  )

  for (const { record, words, place } of answers.flat()) {
    const isIts = (turn: StoredTurn) =>
      !answered.has(turn) && (turn.begins.length >= LEAST || turn.begins === words) && words.startsWith(turn.begins)
    const turn = stored.slice(0, place + 1).findLast(isIts)
    if (turn) settle(record, turn)
  }

  const isOpen = (turn: StoredTurn) => !turn.isClosed && !answered.has(turn) && turn.begins.length < LEAST
  const tooManyAt = (place: number) =>
    answers[place]!.filter(({ record }) => !homes.has(record)).length - Number(isOpen(stored[place]!))
  /** Where a run of questions begins that has as many answers, up to this place. */
  function beginningOfRun(last: number): number | undefined {
    let [first, tooMany] = [last, tooManyAt(last)]
    while (tooMany > 0 && first > 1) tooMany += tooManyAt(--first)
    return tooMany ? undefined : first
  }

  // The longest runs come first: others may lie within them.
  for (let last = stored.length - 1; last > 0; last--) {
    // While the phone follows an answer without a word so far, an older one may stand in its place.
    const isUnsure = isFollowedHere(stored[last]!) && answers[last]!.length > 0
    if (tooManyAt(last) < Number(!isUnsure)) continue
    const first = beginningOfRun(last)
    const questions = stored.filter(
      turn => isOpen(turn) && turn.place <= last && (turn.isAwaited || (first !== undefined && turn.place >= first)),
    )
    const pairs = answers
      .slice(first ?? last, last + 1)
      .flat()
      .filter(({ record }) => !homes.has(record))
      .flatMap(({ record, words, place }) =>
        questions
          .filter(turn => turn.place <= place && words.startsWith(turn.begins))
          .map(turn => ({ record, turn, share: likeness(turn, words), isNext: turn.place === place })),
      )
    // Without any sign, all stays where it is.
    if (!pairs.some(({ share, turn }) => share || turn.isAwaited)) continue
    pairs.sort((one, other) => other.share - one.share || (isUnsure ? Number(other.isNext) - Number(one.isNext) : 0))
    for (const { record, turn } of pairs) settle(record, turn)
  }
  for (const { record, place } of answers.flat()) if (!homes.has(record)) homes.set(record, stored[place]!)
  return homes
}
