import { fieldsOf, firstOf, isRecord, textOf, type Fields } from '@/core/answer'

/** The chapters of a credit report, whose records name their fields in Chinese. */

/** The fields that name a record about a thing: a certificate, a trademark, a court ruling. */
const THING_NAME_KEYS: readonly string[] =
  /* sent */ '资质名称 商标名称 作品名称 专利名称 文书标题 公告名称 标题 公告类型名称'.split(' ')

/** The fields that name a record about a person or a company. These names have to be cleaned. */
const REPORT_NAME_KEYS: readonly string[] =
  /* sent */ '股东名称 姓名 名称 受益自然人名称 受益机构名称 实际控制人 受益机构 受益自然人 案件名称 股东名 主要人员名 全称 被执行人名称 失信人名称 当事人姓名 当事人'.split(
    ' ',
  )

const PEOPLE = /* sent */ '类型 职位列表'

/** What a chapter shows of its records, beside their names; the others show all. */
const REPORT_CATEGORY_FIELDS: Readonly<Record<string, string>> = /* sent */ {
  股东信息: '简称 股东类型 占比',
  高管信息: PEOPLE,
  主要人员: PEOPLE,
  商标信息: '注册号 国际分类code 申请日期 国际分类 申请人 状态',
  专利信息: '申请号 授权公告号 专利类型 公开公告日 发明人 申请号/专利号 专利状态',
  软件著作权: '首次发表日期 简称 登记号 分类号 批准日期 版本号',
  作品著作权: '登记日期 发布日期 登记号 创作完成日期 作品类别',
  司法案件: '原告 裁判日期 法院 案号 案件类型 文书类型 被告',
  开庭公告: '开庭日期 案由 法院 案号',
  法院公告: '公告号 公告类型 案件号 法院名 原告 刊登日期',
  终本案件: '案号 终本日期 立案时间 执行法院 执行标的 未履行金额',
  失信被执行人: '执行依据文号 发布时间 做出执行的依据单位 立案时间 案号',
  被执行人: '执行法院 案号 创建时间 执行标的',
  送达公告: '法院 内容 发布日期',
  立案信息: '案号 案由 法院 立案时间',
  询价评估: '摇号日期 标的物名称 案号 选定评估机构 法院',
  行政处罚: '处罚日期 决定文书号 处罚事由/违法行为类型 处罚结果/内容 处罚单位',
  资质证书: '证书编号 证书类型 发证日期 截止日期',
}

const SHARE = /* sent */ '占比'

interface ReportCard {
  name: string
  fields: [label: string, value: string][]
}

const isEmpty = (value: unknown): boolean =>
  typeof value === 'object' ? !Object.keys(value ?? {}).length : !String(value ?? '').trim()

function formatReportValue(value: unknown): string {
  if (isEmpty(value)) return ''
  if (!Array.isArray(value)) return isRecord(value) ? JSON.stringify(value) : String(value)
  if (!value.some(isRecord)) return value.join(', ')
  return value.map((one: Fields) => textOf(firstOf(one[SHARE], one.出资金额)) || JSON.stringify(one)).join('; ')
}

const ROLES = /* sent */ '控股 股东 原告 被告'.split(' ')

/** Names come with what stood beside them: their first letter as a picture, a role, a number, and themselves again. */
export function cleanReportEntityName(value: unknown): string {
  const words = textOf(value)
    .replace(/(\([^)]+\)[^号]+号)\s*\1/g, '$1')
    .replace(/实际控制人|受益所有人|法定代表人/g, ' ')
    .trim()
    .replace(/\s+\d{1,2}$/, '')
    .split(/\s+/)
  const isPicture = (word: string, i: number) => word.length === 1 && words[i + 1]?.startsWith(word)
  return [...new Set(words.filter((word, i) => !ROLES.includes(word) && !isPicture(word, i)))].join(' ')
}

export function reportCardOf(record: Fields, chapter: string): ReportCard {
  const shown = REPORT_CATEGORY_FIELDS[chapter]?.split(' ')
  const card: ReportCard = { name: '', fields: [] }
  for (const [label, value] of Object.entries(record)) {
    if (label === /* sent */ '序号') continue
    if (THING_NAME_KEYS.includes(label)) card.name = textOf(value) || card.name
    else if (REPORT_NAME_KEYS.includes(label)) card.name = cleanReportEntityName(value) || card.name
    else if ((!shown || shown.includes(label)) && !isEmpty(value)) card.fields.push([label, formatReportValue(value)])
  }
  const share = Array.isArray(record.认缴) ? textOf(fieldsOf(record.认缴[0])[SHARE]) : ''
  if (chapter === /* sent */ '股东信息' && share && !card.fields.some(([label]) => label === SHARE))
    card.fields.push([SHARE, share])
  return card
}
