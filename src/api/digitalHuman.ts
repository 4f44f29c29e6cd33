import { answerMessage, fieldsOf, numberOf } from '@/core/answer'
import { httpGet } from '@/core/request'

/** "notReady": it is being made, that failed, or nobody can tell. */
export type DigitalHumanState = 'missing' | 'ready' | 'notReady'

const READY = 5
const MISSING = /记录不存在|无权限/

/** How it stands with the digital double of an account. */
export async function getDigitalHumanState(clientAccountId?: string): Promise<DigitalHumanState> {
  try {
    const answer = fieldsOf(
      await httpGet('/client/digitalhuman/detaildig', { clientAccountId: clientAccountId || undefined }, undefined, true),
    )
    return numberOf(fieldsOf(answer.data ?? answer).pipelineStatus) === READY ? 'ready' : 'notReady'
  } catch (failure) {
    return Number(fieldsOf(failure).code) === 500 && MISSING.test(answerMessage(failure)) ? 'missing' : 'notReady'
  }
}
