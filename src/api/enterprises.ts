import {
  cleanText,
  dataOf,
  fieldsOf,
  foundRecord,
  isOk,
  listOf,
  numberOf,
  splitTexts,
  textFields,
  textOf,
  type Fields,
} from '@/core/answer'
import { localDay } from '@/core/dates'
import { httpGet, httpPost } from '@/core/request'

/** The company that the user acts for, and as what. */
export interface EnterpriseHeader {
  enterpriseEsId: string
  enterpriseName: string
  isAdmin: boolean
  shortName: string
  intro: string
  logo: string
  employeeCount: number
  industries: string[]
  /** A word or a number of the server; see `features/companies/joining/verification.ts`. */
  verifyStatus: string
  rejectReason: string
  /** How the user is called in the company. */
  employeeName: string
  employeeAvatar: string
}

/** Silent: it fails for whoever acts for no company, and callers then look elsewhere or say so themselves. */
export async function getEnterpriseHomeHeader(): Promise<EnterpriseHeader> {
  const data = foundRecord(await httpGet('/client/enterprise/home/header', undefined, { silent: true, accept: true }))
  return {
    enterpriseEsId: textOf(data.enterpriseEsId),
    enterpriseName: textOf(data.enterpriseName),
    isAdmin: textOf(data.role).toUpperCase() === 'ADMIN',
    shortName: textOf(data.shortName),
    intro: textOf(data.intro),
    logo: textOf(data.logo),
    employeeCount: numberOf(data.employeeCount),
    industries: listOf(data.industryTagNames).map(name => textOf(name)),
    verifyStatus: textOf(data.verifyStatus),
    rejectReason: textOf(data.rejectReason),
    employeeName: textOf(data.employeeNickname, data.employeeName),
    employeeAvatar: textOf(data.employeeAvatar),
  }
}

/** What a company tells of itself. */
export interface EnterpriseProfile {
  logo: string
  enterpriseName: string
  shortName: string
  intro: string
  industryTagNames: string[]
}

// Silent, as the next: the form tells by itself what went wrong.
export async function getEnterpriseProfile(): Promise<EnterpriseProfile> {
  const data = dataOf(await httpGet('/client/enterprise/profile/detail', undefined, { silent: true, accept: { zero: true } }))
  return {
    ...textFields(data, ['logo', 'enterpriseName', 'shortName', 'intro']),
    industryTagNames: splitTexts(data.industryTagNames),
  }
}

export const saveEnterpriseProfile = (profile: EnterpriseProfile) =>
  httpPost('/client/enterprise/profile/save', profile, { silent: true, accept: true })

/** A company's name, wherever a record of it holds one. */
export const companyNameOf = (record: unknown): string => {
  const { companyName, name, enterpriseName } = fieldsOf(record)
  return textOf(companyName) || textOf(name) || textOf(enterpriseName)
}

/** What the register tells of a company, and under which names answers hold it, the best first. */
const BUSINESS_FIELD_ALIASES = {
  companyName: ['companyName', 'name', 'enterpriseName'],
  creditCode: ['creditCode', 'unifiedSocialCreditCode', 'registrationNo', 'usci'],
  legalPerson: ['legalPerson', 'legalRepresentative'],
  registeredCapital: ['registeredCapital', 'registrationCapital', 'capital'],
  paidInCapital: ['paidInCapital', 'actualCapital'],
  establishDate: ['establishDate', 'establishedDate', 'approvalDate'],
  businessTerm: ['businessTerm', 'businessTermStr'],
  businessScope: ['businessScope'],
  registeredAddress: ['registeredAddress', 'address'],
  officeAddress: ['officeAddress', 'communicationAddress'],
  companyType: ['companyType', 'type'],
  businessStatus: ['businessStatus', 'status'],
  industry: ['industry', 'industryMajor', 'industryTagName'],
}

export type BusinessField = keyof typeof BUSINESS_FIELD_ALIASES
/** Empty where the register says nothing. */
export type CreditBusinessInfo = Record<BusinessField, string>

export function readBusinessInfo(record: Fields): CreditBusinessInfo {
  const fields = Object.entries(BUSINESS_FIELD_ALIASES).map(([field, names]) => [
    field,
    names.map(name => cleanText(record[name])).find(Boolean) ?? '',
  ])
  const info = Object.fromEntries(fields) as CreditBusinessInfo
  // Several offices stand in one text.
  return {
    ...info,
    establishDate: localDay(info.establishDate),
    officeAddress: info.officeAddress.replace(/\t\s*[;；]\s*/g, '\n').trim(),
  }
}

/** The company of this name in the register; all fields are empty when there is none. */
export const selectCompanyInfo = async (companyName: string): Promise<CreditBusinessInfo> =>
  readBusinessInfo(dataOf(await httpGet('/client/credit/investigations/selectComanyInfo', { companyName }, { accept: true })))

/** What the register has on the company of exactly this name; undefined without one. */
export async function getAccountCreditReport(companyName: string): Promise<unknown> {
  const answer = fieldsOf(await httpGet('/client/account/getCreditReport', { companyName }, { silent: true }))
  return isOk(answer, { flags: true }) ? (answer.data ?? answer.result ?? undefined) : undefined
}

/** Names of companies in the register that match. */
export async function selectCompanyName(companyName: string): Promise<string[]> {
  const answer = fieldsOf(await httpGet('/client/credit/investigations/selectComanyName', { companyName }))
  const companies = isOk(answer) && Array.isArray(answer.data) ? answer.data : []
  const names = companies.map(company => (typeof company === 'string' ? company : companyNameOf(company)))
  return [...new Set(names.filter(Boolean))]
}
