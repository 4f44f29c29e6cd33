import { REGISTER, type Company } from './agent/register'

/** The ids by which other services know companies. */
const OTHER_IDS: Readonly<Record<string, string>> = { 2001: '苏州澄一新材料有限公司', 70001: '北程科技（杭州）有限公司' }

export const companyOfEsId = (esId: string): Company | undefined =>
  REGISTER.find(({ enterpriseEsId, enterpriseName }) => enterpriseEsId === esId || enterpriseName === OTHER_IDS[esId])
export const companyNamed = (name: string): Company | undefined => REGISTER.find(({ enterpriseName }) => enterpriseName === name)

const CITIES: readonly (readonly [sign: string, province: string, city: string, county: string])[] = [
  ['苏州', '江苏省', '苏州市', '虎丘区'],
  ['杭州', '浙江省', '杭州市', '滨江区'],
  ['深圳', '广东省', '深圳市', '南山区'],
  ['北京', '北京市', '北京市', '海淀区'],
  ['宁波', '浙江省', '宁波市', '鄞州区'],
  ['', '上海市', '上海市', '青浦区'],
]

const LEADERS = ['沈亦舟', '顾明远', '陆思齐', '唐若谷', '季景行']
const placeOf = (company: Company): number => REGISTER.indexOf(company)

/** What the register has on a company, and its score. */
export function factsOf(company: Company) {
  const { enterpriseName, creditCode, facts } = company
  const [, province, city, county] = CITIES.find(([sign]) => enterpriseName.includes(sign))!
  const year = Number.parseInt(facts.成立年份)
  const address = `${province === city ? '' : province}${city}${county}科创路 ${18 + placeOf(company)} 号`
  return {
    name: enterpriseName,
    companyName: enterpriseName,
    status: facts.登记状态,
    legalPerson: LEADERS[placeOf(company) % LEADERS.length],
    scale: '小型',
    registeredCapital: facts.注册资本,
    paidInCapital: facts.注册资本,
    establishDate: `${year}-04-18`,
    approvalDate: '2025-11-06',
    businessTerm: `${year}-04-18 至 无固定期限`,
    businessScope: '一般项目：专用设备制造；机械零件加工；技术服务、技术开发；货物进出口。',
    province,
    city,
    county,
    type: '有限责任公司(自然人投资或控股)',
    industryCategory: '制造业',
    industryMajor: '专用设备制造业',
    unifiedSocialCreditCode: creditCode,
    insuranceNumber: 46 + placeOf(company) * 7,
    insuranceNumberYear: '2025 年报',
    registeredAddress: address,
    communicationAddress: address,
    industry: '智能制造',
    score: Number.parseInt(facts.信用评分),
  }
}

/** All that the app may show of a company's credit. */
export function creditDetailOf(company: Company) {
  const { score: totalScore, ...overviewInfo } = factsOf(company)
  const part = (step: number) => 52 + ((placeOf(company) * 17 + step * 23) % 47)
  return {
    score: {
      totalScore,
      businessInfoScore: part(1),
      qualificationCertificationScore: part(2),
      productServiceScore: part(3),
      imageScore: part(4),
      teamStrengthScore: part(5),
      executiveTeamScore: part(6),
      shareholderInfoScore: part(7),
    },
    overviewInfo,
    qualificationCertification: [
      { name: 'ISO 9001 质量管理体系认证', status: 1 },
      { name: '高新技术企业', status: placeOf(company) % 2 },
    ],
    productServiceInfo: [
      { name: '定制零部件与配套服务', customerBase: '长三角的设备制造商', industryPositioning: '细分领域供应商', status: 1 },
    ],
    deep: [
      { name: '二期厂房投产', times: '2025-06', details: '年产能提高四成' },
      { name: '市级专精特新企业', times: '2024-11', details: '' },
    ],
  }
}
