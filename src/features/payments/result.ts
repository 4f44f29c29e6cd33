import { currentIdentity, isSameIdentity } from '@/core/identity'
import { identities } from '@/features/identity/switchIdentity'
import { translateText } from '@/i18n'
import type { Order } from './orders'

/** What has become of a purchase, as far as the server or a payment service has said. */
interface PurchaseResult {
  /**
   * "unknown": nobody has heard of a payment. "waits": its membership begins once the holder is in use again. "unopened": the server has
   * not begun it, and is asked again. "whole": the user has all that they paid for.
   */
  state: 'unknown' | 'waits' | 'unopened' | 'whole'
  /** The same in words. */
  text: string
}

export function resultOf({ paidAt, membership, holder }: Partial<Order> = {}): PurchaseResult {
  if (!paidAt) return { state: 'unknown', text: translateText('暂未查询到支付结果，若已扣款请勿重复支付') }
  if (!membership) return { state: 'whole', text: translateText('支付成功') }
  const isAway = holder && !isSameIdentity(holder, currentIdentity())
  const name = isAway && identities.list.find(entry => isSameIdentity(entry, holder))?.mainTitle
  return name
    ? { state: 'waits', text: translateText('已支付，“{name}”的会员将在切换回该身份后开通', { name }) }
    : { state: 'unopened', text: translateText('已支付，会员正在开通，无需再次支付。如果一直没有开通，请联系客服') }
}
