import { readBusinessInfo } from '@/api/enterprises'
import { fieldsOf, isRecord, jsonOf, listOf, numberOf, splitTexts, textOf, type Fields } from '@/core/answer'
import type { Conversation, ConversationRules } from '@/features/conversation/types'
import type { RECORD_MODULES } from '@/features/credit/modules'
import type { CreditSnapshot } from '@/features/credit/verify/overview'
import { translateText } from '@/i18n'

declare module '@/features/conversation/types' {
  interface Parts {
    /** What the register says of the company. */
    creditBusiness: { esId: string; name: string; continued?: boolean }
    /** Asks whether the company has any certificates. */
    creditInquiry: { answered?: boolean }
    /** What the company's file holds on one step, to be confirmed or changed. */
    creditStep: {
      step: string
      esId: string
      records: Fields[]
      /** The user confirms it before the agent goes on; else the agent leads, also to changes. */
      isConfirmed: boolean
      editing: boolean
      /** Takes the agent to the next step. */
      next: string
      answered?: boolean
    }
    /** The whole file, to be handed in. */
    creditOverview: { esId: string; snapshot: CreditSnapshot; submitted?: boolean }
  }
}

interface Step {
  /** Without one it is about photos. */
  module?: keyof typeof RECORD_MODULES
  /** Over its fields, over what is there, and over what has been changed. */
  edit: string
  intro: string
  updated: string
  /** What the agent is told when the user wants to change something, and after they have. */
  modify: string
  latest: string
}

const step = (module: Step['module'], edit: string, intro: string, updated: string, modify: string, latest: string): Step => ({
  module,
  edit,
  intro,
  updated,
  modify,
  latest,
})

/** In the order in which the agent takes them, under its names for them. */
export const ENTERPRISE_INFO_STEPS: Readonly<Record<string, Step>> = {
  资质认证: step(
    'qual',
    '请完善资质信息。您可以编辑已有资质、删除或新增：',
    '请您完善资质信息～',
    '资质信息已更新\n请您确认资质信息～',
    '修改资质',
    /* sent */ '帮我查询最新的资质',
  ),
  股东信息: step(
    'shareholder',
    '请完善股东信息：',
    '资质信息已确认\n接下来了解贵公司的股东信息',
    '股东信息已更新\n请您确认股东信息～',
    '修改股东',
    /* sent */ '帮我查询最新的股东',
  ),
  高管团队: step(
    'exec',
    '请完善高管信息：',
    '股东信息已确认\n接下来了解贵公司的高管团队',
    '高管信息已更新\n请您确认高管信息～',
    '修改高管',
    /* sent */ '帮我查询最新的高管',
  ),
  '产品/服务信息': step(
    'product',
    '请完善产品/服务信息：',
    '高管信息已确认\n接下来了解贵公司的产品/服务信息',
    '产品/服务信息已更新\n请您确认产品/服务信息～',
    '修改产品',
    /* sent */ '帮我查询最新的产品',
  ),
  财务概况: step(
    'finance',
    '',
    '产品/服务已确认\n接下来了解贵公司的财务概况',
    '财务概况已更新\n请您确认财务概况～',
    '修改财务概况',
    /* sent */ '帮我查询最新的财务概况',
  ),
  企业形象: step(
    undefined,
    '',
    '财务概况已确认\n接下来了解贵公司的企业照片',
    '企业照片已更新\n请您确认企业照片～',
    '',
    /* sent */ '帮我查询最新的企业形象',
  ),
  企业事迹: step(
    'deed',
    '请完善或新增企业事迹：',
    '企业照片已确认\n接下来了解贵公司的企业事迹',
    '企业事迹已更新\n请您确认企业事迹～',
    '编辑事迹',
    /* sent */ '帮我查询最新的企业事迹',
  ),
}
const BUSINESS = '工商基础信息'

/** "下一步，股东信息" takes the agent to "股东信息". */
export const stripNextStepPrefix = (text: string): string => text.replace(/^下一步\s*[,，、]?\s*(?=\S)/, '').trim()

/** The company that the conversation is about, as the agent last named it. */
export interface Company {
  esId: string
  name: string
}

/** The whole file, as the agent hands it over. */
function snapshotOf(file: Fields): CreditSnapshot {
  const info = fieldsOf(file.enterpriseInfo)
  const image = file.enterpriseImage ?? info.enterpriseImage
  return {
    business: readBusinessInfo({ ...info, ...fieldsOf(info.industrialBase), ...fieldsOf(file.industrialBase) }),
    photos: Array.isArray(image) ? image.map(photo => textOf(fieldsOf(photo).url, photo)) : splitTexts(fieldsOf(image).imageUrls),
    records: {
      qual: listOf(file.qualifications),
      shareholder: listOf(file.shareholders),
      exec: listOf(file.executiveTeams),
      product: listOf(file.productServices),
      finance: [fieldsOf(file.financialOverview)],
      deed: listOf(file.enterpriseDeeds),
    },
  }
}

/** Takes what the agent says about the file, on whichever channel. False for anything else. */
export function takeStepFrame(value: unknown, conversation: Conversation, company: Company): boolean {
  const frame = fieldsOf(jsonOf(value))
  const payload = isRecord(frame.data) ? frame.data : frame
  const type = numberOf(payload.type ?? frame.type)
  if (type === 46) {
    const info = fieldsOf(payload.enterpriseInfo)
    Object.assign(company, {
      esId: textOf(info.esId, info.id, payload.esId, company.esId),
      name: textOf(info.name, info.companyName, company.name),
    })
    conversation.attach({ kind: 'creditOverview', esId: company.esId, snapshot: snapshotOf(payload) })
    return true
  }
  const name = textOf(payload.step)
  const card = payload.cardInfo
  if (type !== 45 || (name === BUSINESS ? !isRecord(card) : !Object.hasOwn(ENTERPRISE_INFO_STEPS, name))) return false
  if (name === BUSINESS) {
    const { id, name: called } = fieldsOf(card)
    Object.assign(company, { esId: textOf(id, company.esId), name: textOf(called, company.name) })
    conversation.attach({ kind: 'creditBusiness', ...company })
    return true
  }

  const { module, edit, intro, updated } = ENTERPRISE_INFO_STEPS[name]!
  const records = isRecord(card) ? [card] : listOf(card)
  company.esId = records.map(record => textOf(record.esId)).find(Boolean) ?? company.esId
  const operation = numberOf(payload.operateType)
  const isKnown = conversation.messages.some(({ parts }) => parts.some(part => part.kind === 'creditStep' && part.step === name))
  const words = operation === 1 ? (isKnown ? updated : intro) : operation === 2 ? edit : ''
  const { parts } = conversation.attach({
    kind: 'creditStep',
    step: name,
    esId: company.esId,
    records,
    isConfirmed: operation === 1,
    editing: operation === 2 || !module,
    next: stripNextStepPrefix(textOf(payload.nextStep)),
  })
  if (words) parts.splice(-1, 0, { kind: 'text', text: translateText(words) })
  return true
}

export const stepPushes = (company: Company): ConversationRules['pushes'] => ({
  45: ({ frame }, conversation) => void takeStepFrame(frame, conversation, company),
  46: ({ frame }, conversation) => void takeStepFrame(frame, conversation, company),
})
