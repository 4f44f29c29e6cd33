import { selectCompanyInfo, type CreditBusinessInfo } from '@/api/enterprises'
import { tellingFailure } from '@/core/toasts'
import { useLoad } from '@/core/useLoad'
import { findMyCompany } from '../myCompany'
import { operatedEnterprises } from './enterprises'

/** What the company is called, where the way to the page does not say: the user acts for it, or fills in its credit file. */
async function findCompanyName(esId: string): Promise<string> {
  const own = await findMyCompany()
  if (own?.enterpriseEsId === esId) return own.enterpriseName
  return operatedEnterprises().find(enterprise => enterprise.esId === esId)?.companyName ?? ''
}

/** The company's name and what the register says of it, unless that is `known`. */
export function useBusinessInfo(esId: string, companyName: string, known?: CreditBusinessInfo) {
  const load = async () => {
    const name = companyName || (await findCompanyName(esId))
    return { name, info: known ?? (name ? await selectCompanyInfo(name) : undefined) }
  }
  const business = useLoad(tellingFailure(load, '获取企业信息失败'))
  if (esId || companyName) void business.run()
  return business
}

export type BusinessLoad = ReturnType<typeof useBusinessInfo>
