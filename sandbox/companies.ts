import type { CertPapers } from '@/api/enterpriseGuide'
import { REGISTER } from './agent/register'
import { FIRST_NEW_ID, identitiesOf } from './api/identity'
import { people } from './people'
import { accounts, timeText, type Account } from './world'

interface Certification extends Partial<CertPapers> {
  legalPersonMobile: string
  sentAt: number
}

/** A company of the register. */
export interface Company {
  enterpriseId: number
  enterpriseEsId: string
  enterpriseName: string
  legalPerson: string
  registeredCapital: string
  establishDate: string
  unifiedSocialCreditCode: string
  type: string
  status: string
  registeredAddress: string
  /** Somebody has brought it onto the platform. */
  isHere: boolean
  certification?: Certification
}

const LEGAL_PERSONS = ['沈国栋', '许佳宁', '郑海涛', '唐婉清', '彭立新']
/** The `esId` of each company of the ready account. */
const ES_IDS: Record<string, string> = {
  '北程科技（杭州）有限公司': '70001',
  长三角先进材料产业创新联合体有限公司: '70002',
}

const PAPER = '/client/storage/fetch/png1.png'
/** What the companies have handed in that were here from the start. */
const CERTIFIED: Certification = {
  businessLicenseFileUrl: PAPER,
  idCardFrontFileUrl: PAPER,
  idCardBackFileUrl: PAPER,
  idCardHandheldFileUrl: PAPER,
  legalPersonMobile: '13800006688',
  sentAt: new Date(2026, 2, 18, 10).getTime(),
}

const register: Company[] = []

function enter(enterpriseName: string, isHere = false): Company {
  const number = register.length + 1
  const known = REGISTER.find(company => company.enterpriseName === enterpriseName)
  const company: Company = {
    enterpriseId: number,
    enterpriseEsId: ES_IDS[enterpriseName] ?? known?.enterpriseEsId ?? `es-${enterpriseName}`,
    enterpriseName,
    legalPerson: LEGAL_PERSONS[number % LEGAL_PERSONS.length]!,
    registeredCapital: known?.facts.注册资本 ?? '500 万元',
    establishDate: `${2008 + (number % 15)}-0${(number % 9) + 1}-18`,
    unifiedSocialCreditCode: known?.creditCode ?? `91330100MA2${String(number).padStart(6, '0')}X`,
    type: '有限责任公司',
    status: '存续',
    registeredAddress: `浙江省杭州市西湖区文三路 ${number * 8} 号`,
    isHere,
    certification: isHere ? CERTIFIED : undefined,
  }
  register.push(company)
  return company
}

for (const { enterpriseName } of REGISTER)
  enter(
    enterpriseName,
    people.some(({ account }) => account.company === enterpriseName),
  )
enter('长三角先进材料产业创新联合体有限公司', true)
/** On the platform, but nobody has certified them. */
for (const name of ['宁波拾器日用品有限公司', '成都启明智能装备有限公司', '深圳前海文轩股权投资基金管理有限公司'])
  companyNamed(name).certification = undefined

/** The register knows every company by its whole name. */
export function companyNamed(name: string): Company {
  return register.find(({ enterpriseName }) => enterpriseName === name) ?? enter(name, false)
}

export const findCompanies = (keyword: string): Company[] => {
  if (/.{4}公司$/.test(keyword)) companyNamed(keyword)
  return register.filter(({ enterpriseName }) => enterpriseName.includes(keyword))
}

export const companyOf = (id: unknown): Company | undefined =>
  register.find(({ enterpriseEsId, enterpriseId }) => enterpriseEsId === String(id) || enterpriseId === id)

/** How long somebody looks at the papers. */
const REVIEW_MS = 20_000

/** A company with “驳回” in its name is turned down. */
export function verifyStatusOf({ certification, enterpriseName }: Company): string {
  if (!certification) return ''
  if (Date.now() - certification.sentAt < REVIEW_MS) return '审核中'
  return enterpriseName.includes('驳回') ? '已驳回' : '已认证'
}

const identityIn = (account: Account, { enterpriseName }: Company) =>
  identitiesOf(account).find(identity => identity.enterpriseName === enterpriseName)

export const isMember = (account: Account, company: Company): boolean => !!identityIn(account, company)
export const isAdmin = (account: Account, company: Company): boolean => identityIn(account, company)?.subTitle === '管理员'

export const admins = (company: Company): Account[] => accounts.filter(account => isAdmin(account, company))

/** From now on the account may act for the company. */
export function admit(account: Account, company: Company, subTitle: '管理员' | '员工'): void {
  if (isMember(account, company)) return
  const { enterpriseName, enterpriseEsId, enterpriseId } = company
  identitiesOf(account).push({
    identityId: FIRST_NEW_ID + enterpriseId,
    identityType: 'COMPANY',
    identityName: enterpriseName,
    mainTitle: enterpriseName,
    subTitle,
    avatar: '',
    currentSelected: 1,
    enterpriseName,
    enterpriseEsId,
    get verifyStatus() {
      return verifyStatusOf(company)
    },
  })
}

export const approvedTimeOf = (company: Company): string =>
  verifyStatusOf(company) === '已认证' ? timeText(company.certification!.sentAt + REVIEW_MS) : ''
