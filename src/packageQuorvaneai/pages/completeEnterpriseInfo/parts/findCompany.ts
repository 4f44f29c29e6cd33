import { getOperatorEsIds } from '@/api/creditPrompt'
import { getEnterpriseHomeHeader } from '@/api/enterprises'
import { getAccountIdentityList, type AccountIdentity } from '@/api/identity'
import { isAnswered } from '@/core/answer'
import { isLoggedIn } from '@/core/session'
import { normalizeEnterpriseRef } from '@/features/companies/creditFile/enterprises'

interface FoundCompany {
  /** The id of its credit file; empty where there is none, or none that the user may open under their present identity. */
  esId: string
  name: string
  /** The identity under which the user may open the file. */
  identity?: AccountIdentity
}

/** A refusal says that there is none; any other failure leaves that open. */
const orNone =
  <T>(none: T) =>
  (failure: unknown): T => {
    if (isAnswered(failure)) return none
    throw failure
  }

/** The company that the user acts for, or keeps the credit file of, or could act for. All is empty when there is none. */
export async function findCompany(): Promise<FoundCompany> {
  if (!isLoggedIn()) return { esId: '', name: '' }
  const current = await getEnterpriseHomeHeader().catch(orNone(undefined))
  if (current?.enterpriseEsId) return { esId: current.enterpriseEsId, name: current.enterpriseName }
  const [operated] = (await getOperatorEsIds().catch(orNone([]))).map(normalizeEnterpriseRef)
  if (operated) return { esId: operated.esId, name: operated.companyName }
  const identities = await getAccountIdentityList().catch(orNone([]))
  const identity = identities.find(({ identityType }) => identityType === 'COMPANY')
  return { esId: '', name: identity?.enterpriseName || identity?.mainTitle || '', identity }
}
