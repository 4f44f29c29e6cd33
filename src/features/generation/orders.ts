import { RECORD_TYPES } from '@/api/conversations'
import { fieldsOf, firstOf, jsonOf, textOf } from '@/core/answer'
import { amountOf, readPrice, type Price } from '@/features/conversation/prices'
import { endAwaited } from '@/features/conversation/pushes'
import { countTasks } from '@/features/conversation/tasks'
import type { Conversation, ConversationRules, Message, Part, Push } from '@/features/conversation/types'
import { translateText } from '@/i18n'
import { AGENT_SOCKET_TYPES } from '@/realtime/agentVocabulary'
import { isDecision, kindOfOrder } from './kinds'
import { findWork } from './work'

/** An offer of the agent to make something for gold beans. */
export interface BeanPayCard extends Price {
  name: string
  description: string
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

export function readBeanOrder(source: unknown): BeanPayCard {
  const given = fieldsOf(source)
  const price = readPrice(given)
  const { service } = kindOfOrder(price.bizType)
  return {
    ...price,
    name: textOf(given.name, given.title, given.productName) || translateText(service.name),
    description: textOf(given.description, given.desc, given.subTitle, given.subtitle) || translateText(service.description),
    balance: amountOf(firstOf(given.balance, given.currentBalance)),
    subject: textOf(given.name, given.enterpriseName, given.companyName),
    creditCode: textOf(given.creditCode),
  }
}

/** What can be had for beans: something that the AI makes, or an answer. */
export interface Offer {
  message: Message
  part: Part<'order' | 'price'>
}

/** The work that waits to be paid. */
export function findOpenOrder(conversation: Conversation): Part<'order'> | undefined {
  const { part, state } = findWork(conversation) ?? {}
  return part?.kind === 'order' && state !== 'over' ? part : undefined
}

export const nameOf = (part: Offer['part']): string =>
  part.kind === 'price' ? translateText(kindOfOrder(part.bizType).service.work) : part.order.name
export const priceOf = (part: Offer['part']): Price => (part.kind === 'price' ? part : part.order)

/** The newest one that waits for so many beans. */
export function findOffer(conversation: Conversation, beans: number): Offer | undefined {
  const order = findOpenOrder(conversation)
  const isMeant = (part: Part): part is Offer['part'] =>
    (part.kind === 'price' || part === order) && priceOf(part as Offer['part']).price === beans
  const message = conversation.messages.findLast(({ parts }) => parts.some(isMeant))
  const part = message?.parts.find(isMeant)
  return part && { message: message!, part }
}

/** What an order pays for. Once that stands in the conversation, the next order is for something else. */
export function goodsOf({ bizType }: BeanPayCard, conversation: Conversation): string {
  const analyses = conversation.messages.filter(({ parts }) => parts.some(({ kind }) => kind === 'analysis'))
  const made = isDecision(bizType) ? analyses.length : countTasks(conversation)
  return `${bizType} in ${conversation.id} after ${made}`
}

const isSame = (part: Part, { bizType, name, price }: BeanPayCard): boolean =>
  part.kind === 'order' &&
  part.order.bizType === bizType &&
  part.order.name === name &&
  part.order.price === price &&
  !part.order.isPaid

/** The offer comes in place of an answer that is still waited for. The stored talk may have brought it already. */
function addOrder({ data, turn }: Push, conversation: Conversation): void {
  const order = readBeanOrder(data)
  endAwaited(conversation, turn)
  const isThere = turn.replies.some(({ parts }) => parts.some(part => isSame(part, order)))
  if (!isThere) turn.add({ parts: [{ kind: 'order', order }] })
}

/** What the agent offers for beans. */
export const ORDER_PUSHES = { [AGENT_SOCKET_TYPES.BEAN_ORDER]: addOrder }
export const ORDER_RECORDS: ConversationRules['records'] = {
  [RECORD_TYPES.order]: record => [{ kind: 'order', order: readBeanOrder({ ...record, ...fieldsOf(jsonOf(record.data)) }) }],
}
