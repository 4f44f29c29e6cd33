import { getEnterpriseCreateGuideDetail } from '@/api/enterpriseGuide'
import { findMyCompany } from '../myCompany'
import { fetchOperatorEsIds, operatedEnterprises } from './enterprises'

/**
 * What the company is called whose credit file has this id: the user acts for it, fills in its file, or was invited to. A link
 * may name another one, so only the server is asked.
 */
export async function findCompanyName(esId: string): Promise<string> {
  const own = await findMyCompany().catch(() => undefined)
  if (own?.enterpriseEsId === esId) return own.enterpriseName
  await fetchOperatorEsIds().catch(() => undefined)
  const operated = operatedEnterprises().find(enterprise => enterprise.esId === esId)
  return operated?.companyName || (await getEnterpriseCreateGuideDetail(esId)).enterpriseName
}
