import { getEnterpriseHomeHeader, type EnterpriseHeader } from '@/api/enterprises'
import { getMineSummary } from '@/api/mineSummary'
import { isAnswered } from '@/core/answer'
import { currentIdentity } from '@/core/identity'
import { identities } from '@/features/identity/switchIdentity'

/** The company that the user acts for; undefined where there is none. Rejects when nobody knows. */
export async function findMyCompany(): Promise<EnterpriseHeader | undefined> {
  try {
    const company = await getEnterpriseHomeHeader()
    return company.enterpriseEsId ? company : undefined
  } catch (failure) {
    // People are refused; to somebody of a company that tells only that the server is busy.
    if (isAnswered(failure) && currentIdentity().identityType !== 'COMPANY') return undefined
    throw failure
  }
}

/** The same for whoever runs it and has that identity in use: the server may name a company to a person, too. */
export async function findAdminEnterprise(): Promise<EnterpriseHeader | undefined> {
  const { identityType } = identities.inUse ?? (await getMineSummary())
  if (identityType !== 'COMPANY') return undefined
  const company = await findMyCompany()
  return company?.isAdmin ? company : undefined
}
