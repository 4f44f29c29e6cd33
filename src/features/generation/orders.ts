import { RECORD_TYPES } from '@/api/conversations'
import { fieldsOf, firstOf, jsonOf, numberOf, textOf, type Fields } from '@/core/answer'
import { endAwaited } from '@/features/conversation/pushes'
import { countTasks } from '@/features/conversation/tasks'
import type { Conversation, ConversationRules, Message, Part, Turn } from '@/features/conversation/types'
import { isTokenQuota } from '@/features/quota/quotaPushes'
import { translateText } from '@/i18n'
import { AGENT_SOCKET_TYPES } from '@/realtime/agentVocabulary'
import { isDecision, kindOfOrder } from './kinds'
import { findWork } from './work'

/** An offer of the agent to make something for gold beans; all amounts in hundredths of a bean. */
export interface BeanPayCard {
  /** The agent answers once there are beans enough: its question is asked again then. */
  isForAnswer: boolean
  /** What the server sells; see `kindOfOrder`. */
  bizType: string
  name: string
  description: string
  price: number
  /** 0 unless it is above the price. */
  originalPrice: number
  balance: number
  /** What the work is to be called, and which company it is about, if the agent knows. */
  subject: string
  creditCode: string
  /** The server has yet to say that the work begins. */
  isPaid?: boolean
}

declare module '@/features/conversation/types' {
  interface Parts {
    order: { order: BeanPayCard }
  }
}

const amountOf = (value: unknown): number => Math.max(0, Math.round(numberOf(value)))

export function readBeanOrder(source: unknown, isRequest = false): BeanPayCard {
  const given = fieldsOf(source)
  const bizType = textOf(given.bizType, given.biz_type)
  const { service } = kindOfOrder(bizType)
  const isForAnswer = isRequest && !isDecision(bizType)
  const price =
    firstOf(given.price) === undefined
      ? amountOf(100 * numberOf(firstOf(given.beans, given.requiredBeans)))
      : amountOf(given.price)
  const originalPrice = amountOf(firstOf(given.originalPrice, given.originPrice, given.marketPrice, given.linePrice))
  return {
    isForAnswer,
    bizType,
    name: isForAnswer
      ? translateText(service.work)
      : textOf(given.name, given.title, given.productName) || translateText(service.name),
    description: textOf(given.description, given.desc, given.subTitle, given.subtitle) || translateText(service.description),
    price,
    originalPrice: originalPrice > price ? originalPrice : 0,
    balance: amountOf(firstOf(given.balance, given.currentBalance)),
    subject: textOf(given.name, given.enterpriseName, given.companyName),
    creditCode: textOf(given.creditCode),
  }
}

/** What waits to be paid. */
export function findOpenOrder(conversation: Conversation): { message: Message; order: BeanPayCard } | undefined {
  const { part, state, message } = findWork(conversation) ?? {}
  return message && part?.kind === 'order' && state !== 'over' ? { message, order: part.order } : undefined
}

/** What an order pays for. Once that stands in the conversation, the next order is for something else. */
export function goodsOf({ bizType }: BeanPayCard, conversation: Conversation): string {
  const analyses = conversation.messages.filter(({ parts }) => parts.some(({ kind }) => kind === 'analysis'))
  const made = isDecision(bizType) ? analyses.length : countTasks(conversation)
  return `${bizType} in ${conversation.id} after ${made}`
}

type Read = (source: unknown) => Part<'order'>[]
const orders: Read = source => [{ kind: 'order', order: readBeanOrder(source) }]
/** The same push and record tells of the AI quota, which is no matter of beans. */
const requests: Read = source => (isTokenQuota(source) ? [] : [{ kind: 'order', order: readBeanOrder(source, true) }])

/** The stored talk may have brought the order already. */
const has = ({ replies }: Turn, { bizType, name, price }: BeanPayCard): boolean => {
  const orders = replies.flatMap(({ parts }) => parts.flatMap(part => (part.kind === 'order' ? part.order : [])))
  return orders.some(order => order.bizType === bizType && order.name === name && order.price === price && !order.isPaid)
}

/** The offer comes in place of an answer that is still waited for. */
const added =
  (read: Read): ConversationRules['pushes'][number] =>
  ({ data, turn }, conversation) => {
    const [part] = read(data)
    if (!part) return
    const { order } = part
    // Once a price was told of, its turn is no longer over, but stopped.
    const isHome = (turn: Turn) => order.isForAnswer && turn.begunAt && turn.state === 'over' && has(turn, order)
    const home = conversation.turns.find(isHome) ?? turn ?? conversation.turns.at(-1)!
    endAwaited(conversation, home)
    if (has(home, order)) home.state = 'stopped'
    else conversation.add({ role: 'ai', parts: [part] }, home)
  }

const stored = (record: Fields, read: Read): Part[] => read({ ...record, ...fieldsOf(jsonOf(record.data)) })

/** The stored record says what an answer costs. */
export const isPrice = (record: Fields): boolean =>
  numberOf(record.type) === RECORD_TYPES.payment && stored(record, requests).length > 0

/** Whether the question has been asked again, as happens by itself once its answer is paid for. */
function isAskedAgain(index: number, all: readonly Fields[]): boolean {
  const isQuestion = ({ role }: Fields) => role === 'USER'
  const question = all.slice(0, index).findLast(isQuestion)
  return all.slice(index).some(record => isQuestion(record) && record.content === question?.content)
}

/** What the agent offers for beans. */
export const ORDER_PUSHES = { [AGENT_SOCKET_TYPES.BEAN_ORDER]: added(orders) }
export const ORDER_RECORDS: ConversationRules['records'] = { [RECORD_TYPES.order]: record => stored(record, orders) }

/** What an answer costs. Every AI page tells so, whatever else it does. */
export const takePrice = added(requests)
export const storedPrice: ConversationRules['records'][number] = (record, index, all) =>
  isAskedAgain(index, all) ? [] : stored(record, requests)
