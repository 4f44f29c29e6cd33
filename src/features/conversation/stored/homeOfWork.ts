import { RECORD_TYPES } from '@/api/conversations'
import { fieldsOf, jsonOf, numberOf, textOf, type Fields } from '@/core/answer'
import { readPrice, typeOf } from '@/features/conversation/prices'
import { waitsForWork } from '@/features/conversation/tasks'
import type { Part } from '@/features/conversation/types'
import { kindOfOrder, kindOfTask } from '@/features/generation/kinds'
import { ANALYSES } from './records'
import type { StoredTurn } from './storedTurns'

const dataOf = (record: Fields): Fields => ({ ...record, ...fieldsOf(jsonOf(record.data)) })

/** What the server sells, as a record offers it, and as it was made. */
const offeredIn = (record: Fields) =>
  typeOf(record) === RECORD_TYPES.order ? kindOfOrder(readPrice(dataOf(record)).bizType).service : undefined
function madeIn(record: Fields) {
  if (ANALYSES.includes(numberOf(record.type))) return kindOfOrder('10').service
  return record.fileTaskProgressVo ? kindOfTask(fieldsOf(record.fileTaskProgressVo).type).service : undefined
}

/**
 * The turn in which something was ordered that has been made since: where the phone has it, or by its offer. Some decisions cost nothing, so
 * that an offer of one tells only whoever knows that it was paid for.
 */
export function homeOfWork(
  record: Fields,
  turns: readonly StoredTurn[],
  sorted: ReadonlyMap<StoredTurn, Fields[]>,
): StoredTurn | undefined {
  const made = madeIn(record)
  if (!made) return undefined
  const id = textOf(fieldsOf(record.fileTaskProgressVo).id, dataOf(record).taskId)
  const isIt = (part: Part) => ('task' in part ? part.task?.id : part.kind === 'analysis' && part.analysis.taskId) === id
  const isOrdered = (turn: StoredTurn) => {
    const step = sorted.get(turn)!.findLast(other => offeredIn(other) === made || madeIn(other) === made)
    return !!step && !madeIn(step) && (!!record.fileTaskProgressVo || (!!turn.shown && waitsForWork(turn.shown)))
  }
  return turns.find(({ shown }) => shown?.replies.some(({ parts }) => parts.some(isIt))) ?? turns.findLast(isOrdered)
}
