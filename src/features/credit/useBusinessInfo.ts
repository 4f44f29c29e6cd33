import { getEnterpriseHomeHeader, selectCompanyInfo } from '@/api/enterprises'
import { toastError } from '@/core/toasts'
import { useLoad } from '@/core/useLoad'
import { operatedEnterprises } from '@/features/creditPrompt/enterprises'

/** What the company is called, where the way to the page does not say: the user acts for it, or fills in its credit file. */
async function findCompanyName(esId: string): Promise<string> {
  const header = await getEnterpriseHomeHeader().catch(() => undefined)
  if (header?.enterpriseEsId === esId) return header.enterpriseName
  return operatedEnterprises().find(enterprise => enterprise.esId === esId)?.companyName ?? ''
}

/** The company's name and what the register says of it. */
export function useBusinessInfo(esId: string, companyName: string) {
  const business = useLoad(async () => {
    const name = companyName || (await findCompanyName(esId))
    try {
      return { name, info: name ? await selectCompanyInfo(name) : undefined }
    } catch (error) {
      toastError(error, '获取企业信息失败')
      throw error
    }
  })
  if (esId) void business.run()
  return business
}

export type BusinessLoad = ReturnType<typeof useBusinessInfo>
