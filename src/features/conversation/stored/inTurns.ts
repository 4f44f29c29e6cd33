import type { Fields } from '@/core/answer'
import type { Conversation } from '@/features/conversation/types'
import { homeOfWork } from './homeOfWork'
import { homesOfAnswers } from './homesOfAnswers'
import { readTurns } from './storedTurns'

/**
 * The records of a conversation, each behind its own question. None names that, and the server stores all in the order in which it comes.
 * What else an answer has brought stands behind it, and what was made to order below its offer.
 */
export function inTurns(records: readonly Fields[], conversation: Pick<Conversation, 'id' | 'turns'>): Fields[] {
  const stored = readTurns(records, conversation)
  const homes = homesOfAnswers(stored)
  const sorted = new Map(stored.map(turn => [turn, turn.question ? [turn.question] : []]))
  stored.forEach((turn, i) => {
    let home = turn
    for (const record of turn.records) {
      home = homes.get(record) ?? home
      sorted.get(homeOfWork(record, stored.slice(0, i + 1), sorted) ?? home)!.push(record)
    }
  })
  return [...sorted.values()].flat()
}
