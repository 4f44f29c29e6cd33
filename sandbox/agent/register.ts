import { companies } from '../api/enterprises'
import { timeText } from '../world'

const CAPITALS = ['2,000', '500', '5,000', '1,000', '300']
const RECORDS = [
  '- 近一年无失信、被执行和行政处罚记录\n- 纳税信用 A 级，连续三年',
  '- 近一年 2 起买卖合同纠纷，均为原告\n- 无失信和被执行记录',
  '- 2025 年被执行 1 次，标的 18.6 万元，**已履行**\n- 股权有一笔质押，签约前请核实',
]

/** The register as the agent reads it. */
export const REGISTER = ['苏州恒屹铝业有限公司', ...companies, '苏州澄一新材料有限公司'].map((enterpriseName, i) => ({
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
export type Company = (typeof REGISTER)[number]

/** A company as the phone is told of it. */
export const told = ({ enterpriseEsId, enterpriseName, creditCode, facts, record }: Company) => ({
  enterpriseEsId,
  enterpriseName,
  creditCode,
  markdown: `### ${enterpriseName}\n\n${tableOf(facts)}\n\n${record}`,
})

const tableOf = (facts: object): string =>
  [['项目', '内容'], ['---', '---'], ...Object.entries(facts)].map(row => `| ${row.join(' | ')} |`).join('\n')

export const reportOn = ({ enterpriseName, creditCode, facts, record }: Company): string => `## 企业征信报告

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
