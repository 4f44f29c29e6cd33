/*
 * Builds the rules of form fields from a few small factories and groups them into six lists, one
 * for each kind of record. In a rule, `read` turns a server record into the form's value and
 * `write` turns that value into the part of the record to send, so the two have to stay in step.
 * The factories wrap the general field kinds and replace what the server's format demands, such as
 * joined file addresses. Later spreads win throughout, so the order inside each object matters.
 */
import { cleanText, numberOf, splitTexts, type Fields } from '@/core/answer'
import { filesField } from '@/features/files/filesField'
import ChoiceField from '@/features/forms/ChoiceField.vue'
import type { FieldRules } from '@/features/forms/fields'
import { areaField, dateField, textField, trimmed } from '@/features/forms/kinds'
import OptionField from '@/features/forms/OptionField.vue'
import RatioField from './RatioField.vue'

/** What a user can enter in each kind of record of a company's credit file, under the server's names. */

const SHAREHOLDER_TYPES = ['自然人', '企业法人', '机构']
/**
 * Exported so that other code can compare a tag with this very text instead of a copy of it.
 */
export const KNOWN_INVESTOR = '知名投资'
const SHAREHOLDER_BACKGROUND_TAGS = ['普通', '国资背景', '上市关联', KNOWN_INVESTOR]
const EXECUTIVE_POSITIONS = ['董事长', '董事', '监事', 'CEO / 总经理', 'CTO', 'CFO', 'COO', '副总经理', '总监', '其他']
const FINANCIAL_REVENUE_RANGES = ['100万以下', '100-500万', '500-2000万', '2000万-1亿', '1亿-5亿', '5亿-20亿', '20亿以上']
const FINANCIAL_EMPLOYEE_SIZES = ['10人以下', '10-50人', '51-200人', '201人-500人', '500-2000人', '2001人以上']
const FINANCIAL_OFFICE_AREAS = ['100㎡以下', '100-500㎡', '500-2000㎡', '2000-20000㎡', '20000㎡以上']

/**
 * `required` is the message shown when the field is empty, not a flag; leaving it out makes the
 * field optional.
 */
type TextOptions = Partial<Pick<FieldRules, 'hint' | 'tracked' | 'placeholder'>> & { required?: string }

/** The server writes "null" for a missing text. */
const cleaned = (field: FieldRules<string>): FieldRules<string> => ({
  ...trimmed(field),
  // Has to come after the spread, or the `read` of the trimmed field would win and "null" would
  // show up as text.
  read: record => cleanText(record[field.name]),
})

/** Most hints are too long to stand beside a label. */
const line = (name: string, label: string, options: TextOptions = {}, more: Fields = {}): FieldRules<string> => {
  const field = cleaned(textField(name, label, options))
  // `more` is spread last so that a single field can override these defaults, as the introduction
  // does to become a growing textarea.
  return { ...field, labelAbove: true, props: { ...field.props, class: 'p-0', border: false, ...more } }
}
const area = (name: string, label: string, options: TextOptions = {}): FieldRules<string> =>
  cleaned(areaField(name, label, { max: 500, ...options }))

/**
 * The `required` message doubles as the placeholder. Without one the placeholder is undefined too,
 * as in the finance fields.
 */
const option = (name: string, label: string, options: readonly string[], required?: string): FieldRules<string> => ({
  ...cleaned(textField(name, label, { required })),
  placeholder: required,
  control: OptionField,
  props: { options },
})

const files = (name: string, label: string, max: number, hint?: string): FieldRules<string[]> => ({
  ...filesField(name, label, { max, fileType: 'all', hint }),
  // The server keeps several files in one text, while the form works with a list. `write` reverses
  // this: ['a', 'b'] is sent as "a,b", and an empty list as an empty text.
  read: record => splitTexts(record[name]),
  write: addresses => ({ [name]: addresses.join() }),
})

/** Nobody enters it here; `kept` takes along what the record says. */
const remark = (kept = false): FieldRules<string> => ({
  name: 'userRemark',
  initial: '',
  // Without `kept` the value starts empty whatever the record holds, and `write` then sends that
  // empty text.
  read: record => (kept ? cleanText(record.userRemark) : ''),
  write: userRemark => ({ userRemark }),
})

const ratio: FieldRules<string> = {
  name: 'proportion',
  label: '持股比例',
  labelAbove: true,
  required: true,
  tracked: true,
  initial: '',
  control: RatioField,
  // NaN is tested first because it is neither below 0 nor above 100 and would otherwise pass. Both
  // ends are allowed: 0 and 100 pass, 100.5 doesn't.
  check(text) {
    const number = numberOf(text, NaN)
    if (Number.isNaN(number)) return '请填写持股比例'
    return number < 0 || number > 100 ? '持股比例需在0-100之间' : undefined
  },
  // `??` falls back to `ratio` only when `proportion` is null or undefined, so a share of 0 is
  // kept.
  read: ({ proportion, ratio }) => cleanText(proportion ?? ratio),
  // `Number('')` is 0, so an unfilled share has to be stopped before it gets here.
  write: text => ({ proportion: Number(text) }),
}

/**
 * Takes name, label and message from `line`, but replaces `props` as a whole, so the styling meant
 * for a text input doesn't reach the choice control.
 */
const shareholderType: FieldRules<string> = {
  ...line('type', '股东类型', { required: '请选择股东类型' }),
  initial: SHAREHOLDER_TYPES[0]!,
  control: ChoiceField,
  props: { options: SHAREHOLDER_TYPES, byText: true },
  read({ type }) {
    const text = cleanText(type)
    // The server's short word is mapped to the option that the control offers, since it would
    // match none of them. A record without a type gets the first option, the same as a new one.
    return text === /* sent */ '法人' ? '企业法人' : text || SHAREHOLDER_TYPES[0]
  },
}

/** The words that mark where a shareholder comes from. */
export const backgroundTags = ({ backgroundType, userRemark }: Fields): string[] =>
  splitTexts(cleanText(backgroundType) || cleanText(userRemark))

const background: FieldRules<string> = {
  name: 'backgroundType',
  label: '背景标签',
  labelAbove: true,
  hint: '后期对接工商数据后将自动穿透识别背景',
  initial: '',
  control: ChoiceField,
  props: { options: SHAREHOLDER_BACKGROUND_TAGS, byText: true, canClear: true },
  // The control holds a single text, so only the first tag of a record is taken; none gives an
  // empty text.
  read: record => backgroundTags(record)[0] ?? '',
  // Both names get the same text because `backgroundTags` falls back to `userRemark`. If only
  // `backgroundType` were emptied, a cleared tag would come back from the old remark.
  write: tag => ({ backgroundType: tag, userRemark: tag }),
}

export const qualificationFields: FieldRules[] = [
  line('name', '资质名称', { placeholder: '如：ISO9001、高新技术企业', required: '请填写资质名称' }),
  line('serialNumber', '证书编号', {
    placeholder: '填写后后期可自动核验',
    hint: '后期将对接国家认监委系统核验编号真伪',
    tracked: true,
  }),
  line('issuingAuthority', '发证机构', { placeholder: '请输入发证机构（选填）' }),
  files('certificateUrls', '证书扫描件', 1),
  remark(),
]

/**
 * There is no `remark()` here: `background` already writes `userRemark`, and a second field
 * writing it could overwrite the tag.
 */
export const shareholderFields: FieldRules[] = [
  line('name', '股东名称', { placeholder: '企业名称或个人姓名', required: '请填写股东名称' }),
  ratio,
  shareholderType,
  background,
]

export const executiveFields: FieldRules[] = [
  line('name', '姓名', { placeholder: '高管姓名', required: '请填写姓名', tracked: true }),
  option('position', '职务', EXECUTIVE_POSITIONS, '请选择职务'),
  line(
    'introduction',
    '个人简介',
    { placeholder: '50字以内，如：20年行业经验', required: '请填写个人简介', tracked: true },
    { type: 'textarea', rows: 1, autosize: true },
  ),
  line('qualification', '专业资质（选填）', { placeholder: '如：CPA、律师证、高级工程师' }),
  line('qualificationNumber', '资质证书编号（选填）', {
    placeholder: '后期可自动核验',
    hint: '后期将对接中注协/律师平台/人社厅核验',
  }),
  remark(),
]

/**
 * The one list that keeps the record's remark, so editing a product sends the existing text back.
 */
export const productFields: FieldRules[] = [
  line('name', '产品/服务名称', { placeholder: '请输入产品/服务名称', required: '请填写产品/服务名称' }),
  line('industryPositioning', '行业定位', { placeholder: '例如：工业自动化 · 焊接设备', required: '请填写行业定位' }),
  line('customerBase', '目标客户群体', { placeholder: '例如：汽车零部件供应商', tracked: true }),
  line('competitiveAdvantage', '核心竞争优势', { placeholder: '例如：45天快速交付（行业平均90天）' }),
  area('representativeCase', '代表案例/客户（选填）', { placeholder: '描述1-3个代表性合作案例' }),
  files('reportCertificationUrls', '质量认证（选填）', 1, '上传检测报告或认证证书'),
  remark(true),
]

export const financeFields: FieldRules[] = [
  option('annualRevenue', '年营收区间', FINANCIAL_REVENUE_RANGES),
  option('employeeSize', '员工规模', FINANCIAL_EMPLOYEE_SIZES),
  option('officeArea', '办公面积', FINANCIAL_OFFICE_AREAS),
  remark(),
]

/**
 * The month picker's `props` replace those of `dateField`. Its last year is worked out once, when
 * this module loads.
 */
export const deedFields: FieldRules[] = [
  line('name', '事迹名称', { placeholder: '请输入', required: '请填写事迹名称' }),
  area('details', '事迹详情', { placeholder: '请输入' }),
  {
    ...cleaned(dateField('times', '事迹时间', { placeholder: '年-月', required: '请选择事迹时间' })),
    props: { monthOnly: true, years: [1950, new Date().getFullYear()] },
  },
  files('materialUrls', '佐证材料（选填）', 3, '请上传佐证材料或填写相关报道链接'),
  line('reportLink', '报道链接', { placeholder: '请填写相关报道链接' }),
  remark(),
]
