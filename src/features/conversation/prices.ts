import { RECORD_TYPES } from '@/api/conversations'
import { fieldsOf, firstOf, jsonOf, numberOf, textOf, type Fields } from '@/core/answer'
import { isDecision } from '@/features/generation/kinds'
import { AGENT_SOCKET_TYPES } from '@/realtime/agentVocabulary'
import { endAwaited } from './pushes'
import type { Conversation, ConversationRules, Message, Part, Turn } from './types'

/** What something costs; all amounts in hundredths of a bean. */
export interface Price {
  /** What the server sells; see `kindOfOrder`. */
  bizType: string
  price: number
  /** 0 unless it is above the price. */
  originalPrice: number
}

declare module './types' {
  interface Parts {
    /** What the answer costs that is to stand here. Once the user agrees to that, the question is asked again. */
    price: Price
  }
}

export const amountOf = (value: unknown): number => Math.max(0, Math.round(numberOf(value)))

export function readPrice(source: Fields): Price {
  const { bizType, biz_type, price: told, beans, requiredBeans } = source
  const price = firstOf(told) === undefined ? amountOf(100 * numberOf(firstOf(beans, requiredBeans))) : amountOf(told)
  const originalPrice = amountOf(firstOf(source.originalPrice, source.originPrice, source.marketPrice, source.linePrice))
  return { bizType: textOf(bizType, biz_type), price, originalPrice: originalPrice > price ? originalPrice : 0 }
}

/** The push or record is about the AI quota, not about beans. */
export function isTokenQuota(data: unknown): boolean {
  const { quotaType, tokenBase, tokenOther, tokenSrc } = fieldsOf(data)
  return (
    textOf(quotaType).toUpperCase() === 'TOKEN' || [tokenBase, tokenOther, tokenSrc].every(value => firstOf(value) !== undefined)
  )
}

/**
 * What a push or record is about, by its type. The server asks in the same way for the beans that an answer costs and for those of a
 * decision, which is an order like any other.
 */
export function typeOf({ type, data }: Fields): number {
  const isOrder = numberOf(type) === RECORD_TYPES.payment && isDecision(readPrice(fieldsOf(jsonOf(data))).bizType)
  return isOrder ? RECORD_TYPES.order : numberOf(type)
}

const read = (source: Fields): Part<'price'>[] => (isTokenQuota(source) ? [] : [{ kind: 'price', ...readPrice(source) }])

/** The price comes in place of the answer. Answers where it stands. */
function takePrice(price: Part<'price'>, turn: Turn, conversation: Conversation): Message {
  endAwaited(conversation, turn)
  turn.state = 'stopped'
  const shown = turn.replies.find(({ parts }) => parts.some(({ kind }) => kind === 'price'))
  if (shown) shown.parts = [price]
  return shown ?? turn.add({ parts: [price] })
}

/** Every AI page tells what an answer costs, whatever else it does. `pay` is called where the user has agreed to that already. */
export const withPrices = (
  pushes: ConversationRules['pushes'],
  pay: (price: Message) => unknown,
): ConversationRules['pushes'] => ({
  ...pushes,
  [AGENT_SOCKET_TYPES.TOKEN_QUOTA_EXHAUSTED](push, conversation) {
    const { data, turn, type } = push
    const [price] = read(fieldsOf(data))
    if (!price) return pushes[type]?.(push, conversation)
    const isAgreed = turn.agreedPrice === price.price
    const message = takePrice(price, turn, conversation)
    if (isAgreed) pay(message)
  },
})

export const isPrice = (record: Fields): boolean => typeOf(record) === RECORD_TYPES.payment && readStoredPrice(record).length > 0

export const readStoredPrice = (record: Fields): Part<'price'>[] => read({ ...record, ...fieldsOf(jsonOf(record.data)) })
