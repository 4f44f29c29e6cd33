import { accepted, fieldsOf } from '@/core/answer'
import { httpPost } from '@/core/request'
import { MONEY } from './wallet'

/** Turns beans into extra quota for the AI; `num` in hundredths of a bean. Silent: whoever buys tells the user. */
export const exchangeQuotaTokens = async (num: number): Promise<void> =>
  void accepted(await httpPost('/client/login/exchangeToken', { num }, undefined, true), MONEY)

/** The user agrees to spend extra quota until this cycle ends. */
export async function ackTokenExtraConsent(cycle: { baseTokenId: string; cycleStartTime: string }): Promise<void> {
  const answer = accepted(await httpPost('/client/login/ackTokenExtraConsent', cycle, undefined, true), MONEY)
  if (fieldsOf(answer).data !== true) throw answer
}
