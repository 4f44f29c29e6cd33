import { fieldsOf } from '@/core/answer'
import { httpPost } from '@/core/request'
import { MONEY } from './wallet'

/** Turns beans into extra quota for the AI; `num` in hundredths of a bean. Silent: whoever buys tells the user. */
export const exchangeQuotaTokens = (num: number): Promise<unknown> =>
  httpPost('/client/login/exchangeToken', { num }, { silent: true, accept: true })

/** The user agrees to spend extra quota until this cycle ends. */
export async function ackTokenExtraConsent(cycle: { baseTokenId: string; cycleStartTime: string }): Promise<void> {
  const answer = await httpPost('/client/login/ackTokenExtraConsent', cycle, { silent: true, accept: MONEY })
  if (fieldsOf(answer).data !== true) throw answer
}
