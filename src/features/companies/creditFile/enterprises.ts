import { getCreditInfoFillQualification, getOperatorEsIds } from '@/api/creditPrompt'
import { companyNameOf, selectCompanyInfo } from '@/api/enterprises'
import { fieldsOf, textOf } from '@/core/answer'
import { isLoggedIn } from '@/core/session'
import { onSessionEnd } from '@/core/sessionLife'
import { storage } from '@/platform/storage'

export interface EnterpriseRef {
  esId: string
  /** May be empty. */
  companyName: string
}

/** What a credit prompt asks of the user for a company. */
export interface CreditPromptResult extends EnterpriseRef {
  type: 'verify' | 'certPassed'
}

/** A company as the server names it: by its bare id or by a record. */
export function normalizeEnterpriseRef(value: unknown): EnterpriseRef | undefined {
  const { esId, enterpriseEsId, id } = fieldsOf(value)
  const ref = { esId: textOf(esId, enterpriseEsId, id, value), companyName: companyNameOf(value) }
  return ref.esId ? ref : undefined
}

const OPERATED_KEY = 'creditOperatorEsIds'
onSessionEnd(() => storage.remove(OPERATED_KEY))

/** Keeps the list of companies whose credit files the user fills. */
export async function fetchOperatorEsIds(): Promise<void> {
  if (isLoggedIn()) storage.set(OPERATED_KEY, await getOperatorEsIds())
}

export function operatedEnterprises(): EnterpriseRef[] {
  const stored = storage.get(OPERATED_KEY)
  return Array.isArray(stored) ? stored.map(normalizeEnterpriseRef).filter(ref => ref !== undefined) : []
}

/** What the company's credit file still needs; undefined when nothing. */
export async function checkCreditQualification({ esId, companyName }: EnterpriseRef): Promise<CreditPromptResult | undefined> {
  const type = await getCreditInfoFillQualification(esId)
  if (!type) return undefined
  const registered = companyName && (await selectCompanyInfo(companyName).catch(() => undefined))
  return { type, esId, companyName: (registered && registered.companyName) || companyName }
}
