import { readBusinessInfo, type CreditBusinessInfo } from '@/api/enterprises'
import { fieldsOf, isRecord, jsonOf, numberOf, rowsOf, textOf, type Fields } from '@/core/answer'
import type { InjectionKey } from 'vue'
import type { Conversation, ConversationRules, Message } from '@/features/conversation/types'
import type { RECORD_MODULES } from '@/features/companies/creditFile/modules'
import { translateText } from '@/i18n'
import { PUSH } from '@/realtime/agentVocabulary'
import { buildCreditSnapshot, type CreditSnapshot } from './verify/snapshot'

declare module '@/features/conversation/types' {
  interface Parts {
    /** What the register says of the company. */
    creditBusiness: { esId: string; name: string; info?: CreditBusinessInfo; continued?: boolean }
    /** Asks whether the company has any certificates. */
    creditInquiry: { answered?: boolean }
    /** What the company's file holds on one step, to be confirmed or changed. */
    creditStep: {
      step: string
      /** Stand above it. */
      words: string
      esId: string
      records: Fields[]
      /** The user confirms it before the agent goes on; else the agent leads, also to changes. */
      isConfirmed: boolean
      editing: boolean
      /** The user adds what proves the company's deeds. */
      proving?: boolean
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
  /** Stands over its fields. */
  edit: string
  /** Over what is there, and over what has been changed. */
  intro: string
  updated: string
  /** Tells the agent that the user wants to change something. Photos are changed where they are shown. */
  modify?: string
  /** Asks the agent for what is stored now. */
  latest: string
}

/** In the order in which the agent takes them, under its names for them. */
export const ENTERPRISE_INFO_STEPS: Readonly<Record<string, Step>> = {
  资质认证: {
    module: 'qual',
    edit: '请完善资质信息。您可以编辑已有资质、删除或新增：',
    intro: '请您完善资质信息～',
    updated: '资质信息已更新\n请您确认资质信息～',
    modify: '修改资质',
    latest: /* sent */ '帮我查询最新的资质',
  },
  股东信息: {
    module: 'shareholder',
    edit: '请完善股东信息：',
    intro: '资质信息已确认\n接下来了解贵公司的股东信息',
    updated: '股东信息已更新\n请您确认股东信息～',
    modify: '修改股东',
    latest: /* sent */ '帮我查询最新的股东',
  },
  高管团队: {
    module: 'exec',
    edit: '请完善高管信息：',
    intro: '股东信息已确认\n接下来了解贵公司的高管团队',
    updated: '高管信息已更新\n请您确认高管信息～',
    modify: '修改高管',
    latest: /* sent */ '帮我查询最新的高管',
  },
  '产品/服务信息': {
    module: 'product',
    edit: '请完善产品/服务信息：',
    intro: '高管信息已确认\n接下来了解贵公司的产品/服务信息',
    updated: '产品/服务信息已更新\n请您确认产品/服务信息～',
    modify: '修改产品',
    latest: /* sent */ '帮我查询最新的产品',
  },
  财务概况: {
    module: 'finance',
    edit: '',
    intro: '产品/服务已确认\n接下来了解贵公司的财务概况',
    updated: '财务概况已更新\n请您确认财务概况～',
    modify: '修改财务概况',
    latest: /* sent */ '帮我查询最新的财务概况',
  },
  企业形象: {
    edit: '',
    intro: '财务概况已确认\n接下来了解贵公司的企业照片',
    updated: '企业照片已更新\n请您确认企业照片～',
    latest: /* sent */ '帮我查询最新的企业形象',
  },
  企业事迹: {
    module: 'deed',
    edit: '请完善或新增企业事迹：',
    intro: '企业照片已确认\n接下来了解贵公司的企业事迹',
    updated: '企业事迹已更新\n请您确认企业事迹～',
    modify: '编辑事迹',
    latest: /* sent */ '帮我查询最新的企业事迹',
  },
}
const BUSINESS = '工商基础信息'

/** "下一步，股东信息" takes the agent to "股东信息". */
export const stripNextStepPrefix = (text: string): string => text.replace(/^下一步\s*[,，、]?\s*(?=\S)/, '').trim()

/** Shows the newest message from its start: what has opened in it may be taller than the screen. */
export const showFromStart: InjectionKey<(message: Message) => void> = Symbol('show from start')

/** The company that the conversation is about, as the agent last named it. */
export interface Company {
  esId: string
  name: string
}

/** Takes what the agent says about the file, on whichever channel. False for anything else. */
export function takeStepFrame(value: unknown, conversation: Conversation, company: Company): boolean {
  const frame = fieldsOf(jsonOf(value))
  const payload = isRecord(frame.data) ? frame.data : frame
  const type = numberOf(payload.type ?? frame.type)
  if (type === PUSH.CREDIT_FILE_OVERVIEW) {
    const info = fieldsOf(payload.enterpriseInfo)
    Object.assign(company, {
      esId: textOf(info.esId, info.id, payload.esId, company.esId),
      name: textOf(info.name, info.companyName, company.name),
    })
    conversation.attach({ kind: 'creditOverview', esId: company.esId, snapshot: buildCreditSnapshot(payload) })
    return true
  }
  const name = textOf(payload.step)
  const card = payload.cardInfo
  if (type !== PUSH.CREDIT_FILE_STEP || (name === BUSINESS ? !isRecord(card) : !Object.hasOwn(ENTERPRISE_INFO_STEPS, name)))
    return false
  if (name === BUSINESS) {
    const info = readBusinessInfo(fieldsOf(card))
    Object.assign(company, { esId: textOf(fieldsOf(card).id, company.esId), name: info.companyName || company.name })
    conversation.attach({ kind: 'creditBusiness', ...company, info: info.creditCode ? info : undefined })
    return true
  }

  const { module, edit, intro, updated } = ENTERPRISE_INFO_STEPS[name]!
  const records = isRecord(card) ? [card] : rowsOf(card)
  company.esId = records.map(record => textOf(record.esId)).find(Boolean) ?? company.esId
  const operation = numberOf(payload.operateType)
  const answer = conversation.newestAnswer()
  const wasShown = conversation.messages.some(
    message => message !== answer && message.parts.some(part => part.kind === 'creditStep' && part.step === name),
  )
  const words = operation === 1 ? (wasShown ? updated : intro) : operation === 2 ? edit : ''
  conversation.attach({
    kind: 'creditStep',
    step: name,
    words: words && translateText(words),
    esId: company.esId,
    records,
    isConfirmed: operation === 1,
    editing: operation === 2 || !module,
    next: stripNextStepPrefix(textOf(payload.nextStep)),
  })
  return true
}

export const stepPushes = (company: Company): ConversationRules['pushes'] => ({
  [PUSH.CREDIT_FILE_STEP]: ({ frame }, conversation) => void takeStepFrame(frame, conversation, company),
  [PUSH.CREDIT_FILE_OVERVIEW]: ({ frame }, conversation) => void takeStepFrame(frame, conversation, company),
})
