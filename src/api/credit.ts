import { dataOf, fieldsOf, numberOf, textOf, type Fields } from '@/core/answer'
import { httpGet } from '@/core/request'

/** The parts of a company's credit file, under their names on the wire. */
export const CREDIT_PROFILE_MODULES = [
  'qualificationCertification',
  'shareholderInfo',
  'executiveTeam',
  'productServiceInfo',
  'financialOverview',
  'imageDeed',
] as const

/** A part says in words or by number what it holds. */
export function isModuleFilled(overview: Fields, name: string): boolean {
  const module = fieldsOf(overview[name])
  if (textOf(module.countText)) return textOf(module.countText) !== '未填'
  if (module.dataCount !== undefined && module.dataCount !== null) return numberOf(module.dataCount) > 0
  return !!textOf(module.content)
}

/** How many parts of the company's credit file are filled in. */
export async function countFilledModules(esId: string): Promise<number> {
  const overview = dataOf(await httpGet('/client/creditinvestigation/info/overview', { esId }))
  return CREDIT_PROFILE_MODULES.filter(name => isModuleFilled(overview, name)).length
}
