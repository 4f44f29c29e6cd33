import { fieldsOf, firstOf, jsonOf, numberOf, textOf } from '@/core/answer'
import { endAwaited } from '@/features/conversation/pushes'
import type { Conversation, ConversationRules, Message, Part } from '@/features/conversation/types'
import { translateText } from '@/i18n'
import { serviceOf } from './kinds'

/** An offer of the agent to make something for gold beans; all amounts in hundredths of a bean. */
export interface BeanPayCard {
  /** What the server sells; see `serviceOf`. */
  bizType: string
  name: string
  description: string
  price: number
  /** 0 unless it is above the price. */
  originalPrice: number
  balance: number
  /** What the work is to be called, if the agent knows. */
  subject: string
  /** The server has yet to say that the work begins. */
  isPaid?: boolean
}

declare module '@/features/conversation/types' {
  interface Parts {
    order: { order: BeanPayCard }
  }
}

const amountOf = (value: unknown): number => Math.max(0, Math.round(numberOf(value)))

export function readBeanOrder(source: unknown): BeanPayCard {
  const given = fieldsOf(source)
  const bizType = textOf(given.bizType, given.biz_type)
  const service = serviceOf(bizType)
  const price =
    firstOf(given.price) === undefined
      ? amountOf(100 * numberOf(firstOf(given.beans, given.requiredBeans)))
      : amountOf(given.price)
  const originalPrice = amountOf(firstOf(given.originalPrice, given.originPrice, given.marketPrice, given.linePrice))
  return {
    bizType,
    name: textOf(given.name, given.title, given.productName) || translateText(service.name),
    description: textOf(given.description, given.desc, given.subTitle, given.subtitle) || translateText(service.description),
    price,
    originalPrice: originalPrice > price ? originalPrice : 0,
    balance: amountOf(firstOf(given.balance, given.currentBalance)),
    subject: textOf(given.name, given.enterpriseName),
  }
}

const orderPart = (source: unknown): Part<'order'> => ({ kind: 'order', order: readBeanOrder(source) })

/** The newest offer counts, until its work has begun. */
export function findOpenOrder({ messages }: Conversation): { message: Message; order: BeanPayCard } | undefined {
  const message = messages.findLast(({ parts }) => parts.some(({ kind }) => kind === 'order' || kind === 'task'))
  const part = message?.parts.find(({ kind }) => kind === 'order') as Part<'order'> | undefined
  return part && { message: message!, order: part.order }
}

/** The offer comes in place of an answer that is still waited for. */
function addOrder(data: unknown, conversation: Conversation): void {
  endAwaited(conversation)
  conversation.add({ role: 'ai', parts: [orderPart(data)] })
}

export const ORDER_PUSHES: ConversationRules['pushes'] = { 13: ({ data }, conversation) => addOrder(data, conversation) }

export const ORDER_RECORDS: ConversationRules['records'] = {
  13: record => [orderPart({ ...record, ...fieldsOf(jsonOf(record.data)) })],
}
