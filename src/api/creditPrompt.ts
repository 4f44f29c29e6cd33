import { dataOf, fieldsOf, isOk, listOf } from '@/core/answer'
import { httpGet } from '@/core/request'

/** The companies whose credit files the user keeps, in whatever form the server names them. */
export async function getOperatorEsIds(): Promise<unknown[]> {
  const answer = await httpGet('/client/creditinvestigation/info/operator-esids')
  const { data } = fieldsOf(answer)
  if (!isOk(answer) || !data) throw answer
  return listOf(fieldsOf(data).esIds ?? data)
}

/**
 * What a company's credit file still needs from the user: "verify", a verification that was begun; "certPassed", the first
 * filling after the company was certified. Undefined when nothing.
 */
export async function getCreditInfoFillQualification(esId: string): Promise<'verify' | 'certPassed' | undefined> {
  const answer = await httpGet('/client/creditinvestigation/info/credit-info-fill-qualification', { esId })
  const { hasQualification, isFirstFillCreditInfo } = dataOf(answer)
  if (!isOk(answer) || String(hasQualification) !== 'true' || isFirstFillCreditInfo === undefined) return undefined
  return ({ 0: 'verify', 1: 'certPassed' } as const)[Number(isFirstFillCreditInfo)]
}
