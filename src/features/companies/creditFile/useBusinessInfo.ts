import { selectCompanyInfo, type CreditBusinessInfo } from '@/api/enterprises'
import { tellingFailure } from '@/core/toasts'
import { useLoad } from '@/core/useLoad'
import { findCompanyName } from './findCompanyName'

/** The company's name and what the register says of it, unless the server has told them already. */
export function useBusinessInfo(esId: string, told: { name?: string; info?: CreditBusinessInfo }) {
  const load = async () => {
    const name = told.name || (await findCompanyName(esId))
    return { name, info: told.info ?? (name ? await selectCompanyInfo(name) : undefined) }
  }
  const business = useLoad(tellingFailure(load, '获取企业信息失败'))
  if (esId || told.name) void business.run()
  return business
}

export type BusinessLoad = ReturnType<typeof useBusinessInfo>
