import { dataOf, fieldsOf, isOk, listOf, type NumericId } from '@/core/answer'
import { httpGet, httpPost } from '@/core/request'

/** The companies whose credit files the user keeps, in whatever form the server names them. */
export async function getOperatorEsIds(): Promise<unknown[]> {
  const answer = await httpGet('/client/creditinvestigation/info/operator-esids', undefined, { accept: true })
  const { data } = fieldsOf(answer)
  if (!data) throw answer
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

/** Lets the user fill a company's credit file in the place of whoever has invited them. Silent: the page tells what went wrong. */
export const bindCreditFillShare = (invitation: { esId: string; shareUserId: NumericId; qualificationCode: string }) =>
  httpPost('/client/creditinvestigation/info/share', invitation, { silent: true, accept: { zero: true, flags: true } })
