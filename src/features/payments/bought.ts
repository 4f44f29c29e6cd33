import { hasConsumeCondition } from '@/api/payments'
import { PACKAGE_TYPES } from '@/api/wallet'
import { minuteText } from '@/core/dates'
import { isSameIdentity, type Identity } from '@/core/identity'
import { identities, syncCurrentIdentity } from '@/features/identity/switchIdentity'
import { translateText } from '@/i18n'
import { chooseAction, confirm, showToast } from '@/platform/feedback'
import { noteOrder, ownOrder, ownOrders, type Order } from './orders'
import { resultOf } from './result'
import { settleOrder } from './settle'

/*
 * What the account has bought already, or is having made: whoever sells it asks here first. The server tells what was
 * bought on any phone. Where it keeps no list, or does not say for whom it was, what this phone has ordered does.
 */

/** What speaks against buying something again, as the user is told. */
export interface Earlier {
  title?: string
  text: string
  /** The button that buys it all the same. Without one nothing more is sold. */
  again?: string
  /** The button for what they can have at no cost. */
  instead?: string
}

/** Whether something is sold: "yes", at once or after a question, "no", or what costs nothing `instead`. */
export async function mayBuy(earlier: Earlier | undefined): Promise<'yes' | 'no' | 'instead'> {
  if (!earlier) return 'yes'
  const { title = '提示', text, again, instead } = earlier
  if (!again) {
    showToast(text)
    return 'no'
  }
  if (!instead) return (await confirm({ title, text, confirmText: again, cancelText: '取消' })) ? 'yes' : 'no'
  const chosen = await chooseAction([instead, again], { title, text })
  return chosen === 'cancelled' ? 'no' : chosen === 0 ? 'instead' : 'yes'
}

/** The verification of a company's credit file. */
export interface Verification {
  /** "unsure": the account has paid for one, and only the user can say whether this company needs another. */
  state: 'none' | 'held' | 'unsure'
  /** When this phone has ordered it. */
  time?: string
  /** The company that another one was bought for. */
  other?: string
}

/** The server may count a payment late. */
const COUNTED_WITHIN_MS = 3_600_000

export async function findVerification(esId: string): Promise<Verification> {
  const isForThis = (order: Order) => order.esId === esId
  const ordered = ownOrders().findLast(isForThis)
  // The phone may not have heard of the payment.
  const settling = ordered && settleOrder(ordered.payOrderId)
  const [isHeld] = await Promise.all([hasConsumeCondition(PACKAGE_TYPES.creditVerification), settling])

  const paid = ownOrders().filter(order => order.esId && order.paidAt)
  const [own, last] = [paid.findLast(isForThis), paid.at(-1)]
  // The server's word may mean the company that was paid for since.
  if (isHeld && last) noteOrder(last.payOrderId, { isCounted: true })
  const time = own && minuteText(own.time)
  const isUncounted = own && !own.isCounted
  if (isUncounted && Date.now() - own.paidAt! < COUNTED_WITHIN_MS) return { state: 'held', time }
  if (!isHeld) return isUncounted ? { state: 'unsure', time } : { state: 'none' }
  if (own) return { state: own === last ? 'held' : 'unsure', time }
  return last ? { state: 'none', other: last.company || translateText('另一家企业') } : { state: 'unsure' }
}

export const earlierVerification = ({ state, time }: Verification): Earlier | undefined =>
  state === 'unsure'
    ? {
        title: '您已购买信用核验',
        text: time ? '这家企业的信用核验已付费，无需重复购买。' : '如果是为这家企业购买的，无需再次付费。',
        again: '继续购买',
        instead: '无需购买',
      }
    : undefined

/** A membership that has begun, or was renewed, while the user was buying another. */
export const earlierMembership = (name: string, date: string): Earlier => ({
  text: translateText('您已开通“{name}”，有效期至 {date}。继续购买将再次付费。', { name, date }),
  again: '继续购买',
})

/** Whether an order is to be paid, though its holder may have got a membership since, from another phone. */
export async function mayPay(payOrderId: string): Promise<boolean> {
  const { holder } = ownOrder(payOrderId) ?? {}
  if (!holder) return true
  await syncCurrentIdentity().catch(() => undefined)
  const { memberName = '', memberTime } = identities.list.find(entry => isSameIdentity(entry, holder)) ?? {}
  const isNew = !!memberTime && memberTime !== holder.memberTime
  return (await mayBuy(isNew ? earlierMembership(memberName, memberTime) : undefined)) === 'yes'
}

/** Whoever has not got a membership by then has settled that with the support. */
const OPENED_WITHIN_MS = 30 * 86_400_000

/** A membership that is paid for and has yet to begin, of this holder or of anybody. */
export function findUnopened(holder?: Identity): Earlier | undefined {
  const isTheirs = (order: Order) => !holder || (!!order.holder && isSameIdentity(order.holder, holder))
  for (const order of ownOrders().filter(isTheirs)) {
    const { state, text } = resultOf(order)
    if (state === 'waits') return { text }
    if (state === 'unopened' && Date.now() - order.time < OPENED_WITHIN_MS) return { text, again: '继续购买' }
  }
  return undefined
}
