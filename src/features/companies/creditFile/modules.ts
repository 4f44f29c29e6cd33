import { Award, Building2, Camera, ChartColumn, Flag, Package, UserRoundCog, Users } from 'lucide-static'
import { CREDIT_RECORDS, type CreditRecords } from '@/api/credit'
import { numberOf, type Fields } from '@/core/answer'
import type { FieldRules } from '@/features/forms/fields'
import { deedFields, executiveFields, financeFields, productFields, qualificationFields, shareholderFields } from './fields'
import {
  deedSummary,
  executiveSummary,
  productSummary,
  qualificationSummary,
  shareholderSummary,
  type RecordSummary,
} from './summaries'

const PAGES = '/packageCreditInfo/pages'

/** A module of a company's credit file. Texts are in Simplified Chinese, to be looked up. */
interface CreditModule {
  title: string
  icon: string
  /** What it holds, for who has not opened it yet. */
  description?: string
  page?: string
}

/** A module that is made of records which the user enters: one for each company, unless it is a list. */
export interface RecordModule extends CreditModule {
  records: CreditRecords
  fields: readonly FieldRules[]
  /** Says what the module is used for later, or where its records come from. */
  hint?: string
  loadFailed: string
  save: string
  saved: string
}

/** A module of which a company has any number of records. */
export interface RecordListModule extends RecordModule {
  editPage: string
  /** The titles of the form for a new record, and for one that is changed. */
  titles: readonly [string, string]
  add: string
  empty: string
  /** The heading of one record among several. */
  numbered: string
  /** Stands for a name that is missing, in a list and in a question. */
  unnamed: string
  nameless: string
  /** What the records' values under this name add up to. */
  total?: { field: string; label: string }
  summary(record: Fields): RecordSummary
}
export const isList = (module: RecordModule): module is RecordListModule => 'editPage' in module

/** What the records add up to, with two decimals. Undefined where that says nothing. */
export function totalOf(module: RecordModule, records: readonly Fields[]): number | undefined {
  const field = isList(module) && module.total?.field
  if (!field) return undefined
  const sum = records.reduce((sum, record) => sum + numberOf(record[field]), 0)
  return Math.round(sum * 100) / 100
}

export const RECORD_LISTS = {
  qual: {
    title: '资质认证',
    icon: Award,
    description: 'ISO · 高新企业 · 专利商标 · 可添加多项',
    page: `${PAGES}/ciQualList/ciQualList`,
    records: CREDIT_RECORDS.qual,
    fields: qualificationFields,
    hint: '上传资质证书，填写编号。后期对接国家认监委自动核验。',
    loadFailed: '获取资质列表失败',
    save: '保存资质',
    saved: '保存资质成功',
    editPage: `${PAGES}/ciQualAdd/ciQualAdd`,
    titles: ['添加资质', '修改资质'],
    add: '添加新资质',
    empty: '暂无资质认证',
    numbered: '资质 #{n}',
    unnamed: '未命名资质',
    nameless: '该资质',
    summary: qualificationSummary,
  },
  shareholder: {
    title: '股东信息',
    icon: Users,
    description: '股东名称 · 持股比例 · 背景标签',
    page: `${PAGES}/ciShareholderList/ciShareholderList`,
    records: CREDIT_RECORDS.shareholder,
    fields: shareholderFields,
    hint: '后期将对接工商数据自动穿透查询股东背景',
    loadFailed: '获取股东列表失败',
    save: '保存股东',
    saved: '保存股东成功',
    editPage: `${PAGES}/ciShareholderAdd/ciShareholderAdd`,
    titles: ['添加股东', '修改股东'],
    add: '添加股东',
    empty: '暂无股东信息',
    numbered: '股东 #{n}',
    unnamed: '未命名股东',
    nameless: '该股东',
    total: { field: 'proportion', label: '持股合计' },
    summary: shareholderSummary,
  },
  exec: {
    title: '高管团队',
    icon: UserRoundCog,
    description: '姓名 · 职务 · 专业资质',
    page: `${PAGES}/ciExecList/ciExecList`,
    records: CREDIT_RECORDS.exec,
    fields: executiveFields,
    hint: '后期将对接工商登记自动获取董监高名单',
    loadFailed: '获取高管列表失败',
    save: '保存高管信息',
    saved: '保存高管信息成功',
    editPage: `${PAGES}/ciExecEdit/ciExecEdit`,
    titles: ['添加高管', '编辑高管'],
    add: '添加高管',
    empty: '暂无高管信息',
    numbered: '高管 #{n}',
    unnamed: '未命名高管',
    nameless: '该高管',
    summary: executiveSummary,
  },
  product: {
    title: '产品/服务信息',
    icon: Package,
    description: '主营业务 · 目标客户 · 竞争优势 · AI可辅助提取',
    page: `${PAGES}/ciProductList/ciProductList`,
    records: CREDIT_RECORDS.product,
    fields: productFields,
    hint: '部分信息由AI对话自动提取，您可以修改补充',
    loadFailed: '获取产品服务列表失败',
    save: '保存产品信息',
    saved: '保存产品信息成功',
    editPage: `${PAGES}/ciProductEdit/ciProductEdit`,
    titles: ['添加产品/服务', '修改产品/服务'],
    add: '添加产品/服务',
    empty: '暂无产品/服务',
    numbered: '产品/服务 #{n}',
    unnamed: '未命名产品/服务',
    nameless: '该产品/服务',
    summary: productSummary,
  },
  deed: {
    title: '企业事迹',
    icon: Flag,
    records: CREDIT_RECORDS.deed,
    fields: deedFields,
    loadFailed: '获取企业事迹失败',
    save: '保存',
    saved: '保存成功',
    editPage: `${PAGES}/ciDeedEdit/ciDeedEdit`,
    titles: ['添加事迹', '修改事迹'],
    add: '添加事迹',
    empty: '暂无事迹',
    numbered: '事迹 #{n}',
    unnamed: '—',
    nameless: '该事迹',
    summary: deedSummary,
  },
} satisfies Record<string, RecordListModule>

const finance = {
  title: '财务概况',
  icon: ChartColumn,
  description: '营收区间 · 员工规模 · 标注「企业自报」',
  page: `${PAGES}/ciFinance/ciFinance`,
  records: CREDIT_RECORDS.finance,
  fields: financeFields,
  hint: '以下信息均为选填，保存后标注「企业自报 · 未核验」，不计入信用分。后期对接税务/社保系统后可自动核验升级。',
  loadFailed: '获取财务概况失败',
  save: '保存',
  saved: '保存成功',
} satisfies RecordModule

/** The modules that are made of records, with all that their lists and forms need. */
export const RECORD_MODULES = { ...RECORD_LISTS, finance }

export type RecordModuleKey = keyof typeof RECORD_MODULES

/** All modules, as overviews name them. Which of them the server counts, and how, stands in `CREDIT_PROFILE_MODULES`. */
export const CREDIT_MODULES = {
  business: {
    title: '工商基础信息',
    icon: Building2,
    description: '企业名称 · 信用代码 · 法人 · 经营范围等 13项',
    page: `${PAGES}/ciBusiness/ciBusiness`,
  },
  ...RECORD_MODULES,
  finance: { ...RECORD_MODULES.finance, title: '财务概况（选填）' },
  image: {
    title: '企业形象 & 事迹',
    icon: Camera,
    description: '企业照片 · 里程碑事件 · 最多9张照片',
    page: `${PAGES}/ciImage/ciImage`,
  },
} satisfies Record<string, CreditModule>
