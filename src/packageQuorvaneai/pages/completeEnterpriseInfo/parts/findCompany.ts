import { getOperatorEsIds } from '@/api/creditPrompt'
import { getAccountIdentityList, type AccountIdentity } from '@/api/identity'
import { isAnswered } from '@/core/answer'
import { isLoggedIn } from '@/core/session'
import { normalizeEnterpriseRef } from '@/features/companies/creditFile/enterprises'
import { findMyCompany } from '@/features/companies/myCompany'

interface FoundCompany {
  /** The id of its credit file; empty where there is none, or none that the user may open under their present identity. */
  esId: string
  name: string
  /** The identity under which the user may open the file. */
  identity?: AccountIdentity
}

/** A refusal says that the user keeps no files of others; any other failure leaves that open. */
function noneOperated(failure: unknown): [] {
  if (isAnswered(failure)) return []
  throw failure
}

/** The company that the user acts for, or keeps the credit file of, or could act for. All is empty when there is none. */
export async function findCompany(): Promise<FoundCompany> {
  if (!isLoggedIn()) return { esId: '', name: '' }
  const current = await findMyCompany()
  if (current) return { esId: current.enterpriseEsId, name: current.enterpriseName }
  const [operated] = (await getOperatorEsIds().catch(noneOperated)).map(normalizeEnterpriseRef)
  if (operated) return { esId: operated.esId, name: operated.companyName }
  const identity = (await getAccountIdentityList()).find(({ identityType }) => identityType === 'COMPANY')
  return { esId: '', name: identity?.enterpriseName || identity?.mainTitle || '', identity }
}
