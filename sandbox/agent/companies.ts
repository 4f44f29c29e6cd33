import { companies } from '../api/enterprises'
import { keepFile } from '../api/storage'
import { wordOf } from '../documents'
import { PACKAGES } from '../packages'
import { book } from '../wallet'
import { timeText, type Account } from '../world'
import type { Script } from './scripts'
import { startTask } from './tasks'

const CAPITALS = ['2,000', '500', '5,000', '1,000', '300']
const RECORDS = [
  '- 近一年无失信、被执行和行政处罚记录\n- 纳税信用 A 级，连续三年',
  '- 近一年 2 起买卖合同纠纷，均为原告\n- 无失信和被执行记录',
  '- 2025 年被执行 1 次，标的 18.6 万元，**已履行**\n- 股权有一笔质押，签约前请核实',
]
/** Its report cannot be made at once. */
const UNSETTLED = '深圳融合供应链管理有限公司'

/** The register as the agent reads it. */
const REGISTER = ['苏州恒屹铝业有限公司', ...companies].map((enterpriseName, i) => ({
  enterpriseEsId: `es-${20_417 + i * 37}`,
  enterpriseName,
  creditCode: `9132059${i % 10}MA1X${String(4000 + i * 271).padStart(5, '0')}${'ACEGHJKLMN'[i % 10]}`,
  facts: {
    登记状态: '存续',
    注册资本: `${CAPITALS[i % CAPITALS.length]} 万元`,
    成立年份: `${2006 + ((i * 5) % 17)} 年`,
    信用评分: `${782 - ((i * 43) % 190)} / 1000`,
  },
  record: RECORDS[i % RECORDS.length]!,
}))
type Company = (typeof REGISTER)[number]

const told = ({ enterpriseEsId, enterpriseName, creditCode, facts, record }: Company) => ({
  enterpriseEsId,
  enterpriseName,
  creditCode,
  markdown: `### ${enterpriseName}\n\n${tableOf(facts)}\n\n${record}`,
})

const tableOf = (facts: object): string =>
  [['项目', '内容'], ['---', '---'], ...Object.entries(facts)].map(row => `| ${row.join(' | ')} |`).join('\n')

const reportOn = ({ enterpriseName, creditCode, facts, record }: Company): string => `## 企业征信报告

${enterpriseName}

报告日期：${timeText().slice(0, 10)}

## 一、基本信息

${tableOf({ 统一社会信用代码: creditCode, ...facts })}

## 二、司法与经营风险

${record.replace('\n', '\n\n')}

## 三、经营与履约

${tableOf({ 按期交付率: '97%', 拖欠货款投诉: '无', 前五大客户占收入: '46%' })}

## 四、结论

可以按常规账期合作。首单建议预付 30%，并约定验收期限。

本报告依据公开信息整理，仅供参考。`

const ASKED = /「(.+?)」|查(?:一下|查)?(.+?)的?(?:企业)?(?:征信|信用|资质)/

/** Tells of the company that a question is about. Of several that match, the first is summed up, the others are only named. */
export function creditScript(question: string): Script | undefined {
  if (!/征信|信用/.test(question)) return undefined
  const [, quoted, named] = ASKED.exec(question) ?? []
  const wanted = quoted ?? named
  if (!wanted) return undefined
  const [first, ...others] = REGISTER.filter(({ enterpriseName }) => enterpriseName.includes(wanted))
  const words = /./
  if (!first) {
    const suggestions = REGISTER.slice(0, 3).map(({ enterpriseName }) => `查${enterpriseName}的征信`)
    return { words, answer: `没有查到“${wanted}”。请核对企业全称后再试。`, suggestions }
  }
  const data = [told(first), ...others.slice(0, 3).map(other => ({ ...told(other), markdown: undefined }))]
  return { words, answer: '已查到企业的公开信用信息：', pushes: [{ type: 47, data }] }
}

/** Takes the beans and begins with the report; false when there are not enough. */
export async function orderReport(
  account: Account,
  memoryId: string,
  wanted: { name?: string; creditCode?: string },
): Promise<boolean> {
  const { name: title, payPrice } = PACKAGES.find(({ packageType }) => packageType === '2002')!
  const company = REGISTER.find(({ creditCode }) => creditCode === wanted.creditCode)
  const enterpriseName = company?.enterpriseName ?? wanted.name ?? ''
  if (!book(account, title, -payPrice)) return false
  startTask(account, {
    memoryId,
    type: '47',
    name: `${enterpriseName}${title}`,
    enterpriseName,
    enterpriseEsId: company?.enterpriseEsId,
    result: company && keepFile(`${enterpriseName}征信报告.docx`, await wordOf(reportOn(company))),
    flaw: enterpriseName === UNSETTLED ? '该企业正在变更登记，请稍后重新生成' : undefined,
  })
  return true
}
