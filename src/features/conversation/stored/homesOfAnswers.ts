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
 * - Another belongs to the question right before it. Where several stand together, they are shared out among the questions right before
 *   them, each to the one that it is most about.
 * - What is about none of them stays where it is, unless this phone waits for an answer of which it has heard nothing.
 */
export function homesOfAnswers(stored: readonly StoredTurn[]): Map<Fields, StoredTurn> {
  const homes = new Map<Fields, StoredTurn>()
  const open = new Set(stored.filter(({ isOpen }) => isOpen))
  const isLeft = ({ record }: StoredAnswer) => !homes.has(record)
  function settle({ record }: StoredAnswer, turn: StoredTurn) {
    homes.set(record, turn)
    open.delete(turn)
  }

  const heard = new Set(stored.filter(({ begins }) => begins))
  stored.forEach(({ answers }, place) => {
    for (const answer of answers) {
      const isIts = ({ begins }: StoredTurn) =>
        begins === answer.words || (begins.length >= LEAST && answer.words.startsWith(begins))
      const turn = stored.slice(0, place + 1).findLast(asked => heard.has(asked) && isIts(asked))
      if (!turn) continue
      settle(answer, turn)
      heard.delete(turn)
    }
  })

  let before: StoredTurn[] = []
  for (const turn of stored) {
    before.push(turn)
    if (!turn.answers.length) continue
    const answers = turn.answers.filter(isLeft)
    const questions = before.filter(asked => open.has(asked)).slice(answers.length > 1 ? 0 : -1)
    const pairs = answers
      .flatMap(answer => questions.map(asked => ({ answer, asked, share: likeness(asked, answer) })))
      .filter(({ asked, share }) => share || asked.shown?.begunAt)
      .sort((one, other) => other.share - one.share)
    for (const { answer, asked } of pairs) if (isLeft(answer) && open.has(asked)) settle(answer, asked)
    for (const answer of answers.filter(isLeft)) homes.set(answer.record, turn)
    before = []
  }
  return homes
}
