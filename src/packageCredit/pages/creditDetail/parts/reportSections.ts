import { Award, BadgeCheck, FileText, Package } from 'lucide-static'
import type { CreditOverviewDetail, Verification } from '@/api/creditReports'
import { cleanText, numberOf } from '@/core/answer'
import { translateText } from '@/i18n'

export const UNKNOWN = '暂无'

/** What the score is made of, by the server's names. */
const CREDIT_DIMENSIONS = {
  businessInfoScore: '工商信息',
  qualificationCertificationScore: '资质认证',
  productServiceScore: '产品/服务',
  imageScore: '企业形象',
  teamStrengthScore: '团队实力',
  executiveTeamScore: '高管团队',
  shareholderInfoScore: '股东背景',
}

/** Each from 0 to 100. */
export const dimensionsOf = (scores: CreditOverviewDetail['scores']) =>
  Object.entries(CREDIT_DIMENSIONS).map(([field, label]) => ({
    label: translateText(label),
    value: Math.min(100, Math.max(0, Math.round(numberOf(scores[field])))),
  }))

const CREDIT_REGISTRATION_FIELDS = {
  name: '公司名称',
  status: '登记状态',
  legalPerson: '法定代表人',
  scale: '企业规模',
  registeredCapital: '注册资本',
  paidInCapital: '实缴资本',
  establishDate: '成立日期',
  approvalDate: '核准日期',
  businessTerm: '营业期限',
  province: '所属省份',
  city: '所属城市',
  county: '所属区县',
  type: '企业(机构)类型',
  industryCategory: '国标行业门类',
  industryMajor: '国标行业大类',
  industryMinor: '国标行业中类',
  unifiedSocialCreditCode: '统一社会信用代码',
  insuranceNumber: '参保人数',
  insuranceNumberYear: '参保人数所属年报',
  registeredAddress: '注册地址',
  communicationAddress: '通信地址',
  industry: '行业',
}

export interface CreditReportSection {
  icon: string
  title: string
  status: Verification
  /** An empty `value` means that it is unknown. */
  rows: { label: string; value: string; isGood?: boolean }[]
  /** The rows are records of one kind, which may be many. */
  isList?: true
}

const statusOf = (rows: readonly { status: Verification }[]): Verification => {
  if (rows.some(({ status }) => status === 'failed')) return 'failed'
  return rows.length && rows.every(({ status }) => status === 'passed') ? 'passed' : 'pending'
}

const QUALIFICATION_WORDS: Readonly<Record<Verification, string>> = {
  passed: '已核验',
  failed: '核验不通过',
  pending: '待审核',
}

/** What is known of a company, in parts. Its deeds stand in the last one, which only buyers of a report see. */
export function buildCreditReportSections(
  { overviewInfo, qualificationCertification, productServiceInfo, deep }: CreditOverviewDetail,
  companyName: string,
  isUnlocked: boolean,
): CreditReportSection[] {
  const facts = Object.entries(CREDIT_REGISTRATION_FIELDS).map(([field, label]) => ({
    label: translateText(label),
    value: cleanText(overviewInfo[field]) || (field === 'name' ? companyName : ''),
  }))
  const isKnown = facts.some(({ value }, i) => i > 0 && value)
  const qualifications = qualificationCertification.map(({ name, status }) => ({
    label: name || translateText(UNKNOWN),
    value: translateText(QUALIFICATION_WORDS[status]),
    isGood: status === 'passed',
  }))
  const [product] = productServiceInfo
  const deeds = deep.map(({ name, times, details }, i) => ({
    label: name || translateText('事项{place}', { place: i + 1 }),
    value: [times, details].filter(Boolean).join(' · '),
  }))
  return [
    { icon: FileText, title: '工商基础信息', status: isKnown ? 'passed' : 'pending', rows: isKnown ? facts : facts.slice(0, 1) },
    {
      icon: BadgeCheck,
      title: '资质认证',
      status: statusOf(qualificationCertification),
      isList: true,
      rows: qualifications.length ? qualifications : [{ label: translateText('资质认证'), value: '' }],
    },
    {
      icon: Package,
      title: '产品/服务',
      status: statusOf(productServiceInfo),
      rows: [
        { label: translateText('主营产品'), value: product?.name ?? '' },
        { label: translateText('目标客户'), value: product?.customerBase ?? '' },
        { label: translateText('行业定位'), value: product?.industryPositioning ?? '' },
      ],
    },
    {
      icon: Award,
      title: '企业事迹',
      status: isUnlocked && deeds.length ? 'passed' : 'pending',
      isList: true,
      rows: isUnlocked ? deeds : [],
    },
  ]
}
