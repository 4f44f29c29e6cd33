import { computed, type ComputedRef, type InjectionKey } from 'vue'
import type { CreditBusinessInfo } from '@/api/enterprises'
import type { AccountIdentity } from '@/api/identity'
import type { Fields } from '@/core/answer'
import type { RecordModuleKey } from '@/features/companies/creditFile/modules'
import type { Message } from '@/features/conversation/types'
import { useConversationPage } from '@/features/conversation/useConversationPage'
import { translateText } from '@/i18n'
import type { CreditSnapshot } from './verify/snapshot'

/** What the user has entered for a company without a credit file. */
export type CreditDrafts = Partial<Record<RecordModuleKey, Fields[]>>

/** The company that the conversation is about, as the agent last named it. */
export interface Company {
  esId: string
  name: string
  drafts: CreditDrafts
}

declare module '@/features/conversation/types' {
  interface Parts {
    /** What the register says of the company. */
    creditBusiness: {
      esId: string
      name: string
      info?: CreditBusinessInfo
      /** The user has to act as this to reach the company's file. */
      identity?: AccountIdentity
      continued?: boolean
    }
    /** Asks whether the company has any certificates. */
    creditInquiry: { answered?: boolean }
    /** What the company's file holds on one step, to be confirmed or changed. */
    creditStep: {
      step: string
      /** Stand above it. */
      words: string
      /** Empty as long as the company has no file: the records are in the conversation alone. */
      esId: string
      records: Fields[]
      /** The user is asked to confirm it before the agent goes on; else the agent leads, also to changes. */
      asksToConfirm: boolean
      editing: boolean
      /** The user adds what proves the company's deeds. */
      proving?: boolean
      /** Takes the agent to the next step. */
      next: string
      answered?: boolean
    }
    /** The whole file, to be handed in once there is one. */
    creditOverview: { esId: string; snapshot: CreditSnapshot; submitted?: boolean }
    /** Asks whether what was entered before there was a file shall go there. */
    creditDrafts: { esId: string; drafts: CreditDrafts; answered?: boolean }
  }
}

interface Step {
  /** Left out for the step that is about photos. */
  module?: RecordModuleKey
  /** Stands over its fields. */
  edit: string
  /** The headings over what is there, and over what has been changed. */
  intro: string
  updated: string
  /** Tells the agent that the user wants to change something. Photos are changed where they are shown. */
  modify?: string
  /** Asks the agent for what is stored now. */
  latest: string
  /** The heading over what the user has entered for a company without a file. */
  entered?: string
  /** Such a user is asked first whether they want to, in these words, and says so by a button. */
  offer?: { words: string; fill: string }
}

/** The steps in the agent's order, under its names for them. */
export const ENTERPRISE_INFO_STEPS: Readonly<Record<string, Step>> = {
  资质认证: {
    module: 'qual',
    edit: '请完善资质信息。您可以编辑已有资质、删除或新增：',
    intro: '请您完善资质信息～',
    updated: '资质信息已更新\n请您确认资质信息～',
    modify: '修改资质',
    latest: /* sent */ '帮我查询最新的资质',
    entered: '资质信息整理如下：',
  },
  股东信息: {
    module: 'shareholder',
    edit: '请完善股东信息：',
    intro: '资质信息已确认\n接下来了解贵公司的股东信息',
    updated: '股东信息已更新\n请您确认股东信息～',
    modify: '修改股东',
    latest: /* sent */ '帮我查询最新的股东',
    entered: '股东信息整理如下：',
  },
  高管团队: {
    module: 'exec',
    edit: '请完善高管信息：',
    intro: '股东信息已确认\n接下来了解贵公司的高管团队',
    updated: '高管信息已更新\n请您确认高管信息～',
    modify: '修改高管',
    latest: /* sent */ '帮我查询最新的高管',
    entered: '已提取高管信息，请确认：',
  },
  '产品/服务信息': {
    module: 'product',
    edit: '请完善产品/服务信息：',
    intro: '高管信息已确认\n接下来了解贵公司的产品/服务信息',
    updated: '产品/服务信息已更新\n请您确认产品/服务信息～',
    modify: '修改产品',
    latest: /* sent */ '帮我查询最新的产品',
    entered: '产品信息整理如下：',
  },
  财务概况: {
    module: 'finance',
    edit: '',
    intro: '产品/服务已确认\n接下来了解贵公司的财务概况',
    updated: '财务概况已更新\n请您确认财务概况～',
    modify: '修改财务概况',
    latest: /* sent */ '帮我查询最新的财务概况',
    entered: '财务信息整理如下：',
    offer: { words: '接下来是财务相关信息，完全选填，可随时跳过。', fill: '填写财务信息' },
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
    entered: '企业事迹整理如下：',
    offer: { words: '最后一个部分！贵公司有什么值得记录的重要事迹或里程碑吗？', fill: '填写企业事迹' },
  },
}
/** Tells the agent that the user has changed the whole file, or filled it in at once. */
export const FILE_COMPLETED = '企业征信资料已完善完成'

/** Shows the newest message from its start: what has opened in it may be taller than the screen. */
export const showFromStart: InjectionKey<(message: Message) => void> = Symbol('show from start')

/** Only the newest card can be used: the talk has gone on from the others. */
export function useIsNewest(message: Message): ComputedRef<boolean> {
  const talk = useConversationPage()
  return computed(
    () =>
      talk.conversation.messages.findLast(({ parts }) => parts.some(({ kind }) => kind.startsWith('credit')))?.id === message.id,
  )
}

/**
 * Lets a card ask in the user's name. It is over then, unless the answer is stopped or fails. `card`: the agent may show another one in
 * the same place.
 */
export function useCardTurn(card: () => { answered?: boolean }) {
  const talk = useConversationPage()
  return (shown: string, sent: string): void => {
    const part = card()
    if (part.answered) return
    // It may fail at once.
    const onEnd = (_: Message, isWhole: boolean) => void (part.answered = isWhole)
    part.answered = true
    if (!talk.ask(translateText(shown), { sent, rules: { onEnd } })) part.answered = false
  }
}
