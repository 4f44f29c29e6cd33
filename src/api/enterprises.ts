import { dataOf, fieldsOf, isOk, listOf, numberOf, textOf, type Fields } from '@/core/answer'
import { httpGet } from '@/core/request'

const companyIn = (answer: unknown): Fields => (isOk(answer) ? dataOf(answer) : {})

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
  /** As the server words or counts it; see `features/enterprise/verification.ts`. */
  verifyStatus: string
  rejectReason: string
  /** How the user is called in the company. */
  employeeName: string
  employeeAvatar: string
}

export async function getEnterpriseHomeHeader(): Promise<EnterpriseHeader> {
  const data = companyIn(await httpGet('/client/enterprise/home/header'))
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

/** A company's name, wherever a record of it holds one. */
export const companyNameOf = (record: unknown): string => {
  const { companyName, name, enterpriseName } = fieldsOf(record)
  return textOf(companyName) || textOf(name) || textOf(enterpriseName)
}

/** The company of this name in the register, by its present name; empty when there is none. */
export const selectCompanyInfo = async (companyName: string): Promise<{ companyName: string }> => ({
  companyName: companyNameOf(companyIn(await httpGet('/client/credit/investigations/selectComanyInfo', { companyName }))),
})

/** Names of companies in the register that match. */
export async function selectCompanyName(companyName: string): Promise<string[]> {
  const answer = fieldsOf(await httpGet('/client/credit/investigations/selectComanyName', { companyName }))
  const companies = isOk(answer) && Array.isArray(answer.data) ? answer.data : []
  return companies.map(company => (typeof company === 'string' ? company : companyNameOf(company))).filter(Boolean)
}
