import { getPayOrder } from '@/api/payments'
import { createRechargeOrder, type RechargePackage } from '@/api/wallet'
import { isAnswered } from '@/core/answer'
import { appleTokenProductIdPrefix } from '@/core/config'
import { isSameIdentity } from '@/core/identity'
import { beanText, yuanText } from '@/core/money'
import { toastError } from '@/core/toasts'
import { whileSending } from '@/core/waiting'
import { translateText } from '@/i18n'
import { isIosDevice } from '@/platform/device'
import { showToast } from '@/platform/feedback'
import { openPage } from '@/platform/pages'
import { cashierUrl, type CashierQuery } from './cashierQuery'
import { noteOrder, ownOrders, type Order } from './orders'
import { settleOrder } from './settle'

/** Something to pay for: beans, unless it has a `name`. Without `packageId` it is a number of them of the user's choice. */
export type Purchase = Partial<Pick<RechargePackage, 'packageId' | 'packageType' | 'productId' | 'bonus' | 'name'>> &
  Pick<Order, 'esId' | 'holder' | 'company'> & { payPriceFen: number }

/** Types of packages whose products in the App Store only the server can name. */
const NAMED_PRODUCTS_ONLY = ['1001', '7001']

/** What the App Store calls an ordered package; empty when it does not sell it. */
export function resolveAppleProductId(
  ordered: { productId: string },
  { productId, packageType = '', payPriceFen }: Purchase,
): string {
  const named = productId || ordered.productId
  if (named || NAMED_PRODUCTS_ONLY.includes(packageType)) return named
  return `${appleTokenProductIdPrefix}${Math.max(1, Math.round(payPriceFen / 100))}`
}

/** How it is to be paid, and what follows. */
interface CashierOptions extends Partial<Pick<CashierQuery, 'orderType' | 'plan' | 'level' | 'payReturnScene' | 'entCertify'>> {
  /** The user wants to pay with WeChat, also on an iPhone. */
  avoidsApple?: boolean
}

interface PlacedOrder {
  payOrderId: string
  /** Empty but on an iPhone. */
  appleProductId: string
  /** Where it is paid. */
  cashierUrl: string
}

const PAY_WITHIN_MS = 7_200_000
/** Whoever is sent to pay gets at least so long for it. */
const LEAST_MS = 300_000

type Payable = Pick<Order, 'payOrderId' | 'productId' | 'time'>
const timeLeft = ({ time }: Payable): number => time + PAY_WITHIN_MS - Date.now()

/**
 * The user has yet to see what came of a payment, or of that for a verification, which the server may count late. Later they have looked
 * by themselves.
 */
const isUnseen = ({ paidAt = 0, isNews, membership, esId }: Order): boolean =>
  (!!isNews || !!membership || !!esId) && Date.now() - paidAt < 3_600_000

const isPaidToServer = (payOrderId: string): Promise<boolean> =>
  getPayOrder(payOrderId).then(
    ({ isPaid }) => isPaid,
    failure => {
      // It may know nothing of the order any more.
      if (isAnswered(failure)) return false
      throw failure
    },
  )

/**
 * An earlier order for the same that may be paid without anybody having heard of it: the server takes money for it only once, where
 * it would take it again for a new one.
 */
async function findOpenOrder(purchase: Purchase, stopped: AbortSignal): Promise<Payable | undefined> {
  const { packageId, payPriceFen, esId, holder } = purchase
  // Older versions of the app have not noted the holder.
  const isForSame = (order: Order) => order.esId === esId && (!order.holder || !holder || isSameIdentity(order.holder, holder))
  const open = ownOrders().findLast(
    order =>
      order.packageId === packageId &&
      order.payPriceFen === payPriceFen &&
      isForSame(order) &&
      (!order.paidAt || isUnseen(order)),
  )
  if (!open) return undefined
  const { payOrderId, paidAt, isRefused, transaction } = open
  const isPaid = paidAt ?? (await isPaidToServer(payOrderId))
  if (isPaid) {
    // Whoever has stopped waiting does not hear of it now.
    void settleOrder(payOrderId, { isPaid: true, isNews: stopped.aborted })
    throw { message: '您刚才的订单已支付成功，无需再次支付' }
  }
  // Where there is a transaction, Apple has the money, and the order only waits for the server to accept it.
  return transaction || (!isRefused && timeLeft(open) > LEAST_MS) ? open : undefined
}

async function placeOrder({ packageId, payPriceFen, bonus = 0, name, esId, holder, company }: Purchase): Promise<Payable> {
  const { payOrderId, productId } = await createRechargeOrder({ packageId, payPrice: payPriceFen })
  noteOrder(payOrderId, {
    packageId,
    payPriceFen,
    productId,
    esId,
    holder: holder && { identityType: holder.identityType, identityId: holder.identityId, memberTime: holder.memberTime },
    company,
    name: name ?? translateText('{count} 金豆', { count: beanText(payPriceFen + bonus) }),
  })
  return { payOrderId, productId, time: Date.now() }
}

/** Orders a package. Rejects with what to tell the user, if there is anything. `stopped` comes from `whileSending`. */
export async function orderPackage(purchase: Purchase, options: CashierOptions, stopped: AbortSignal): Promise<PlacedOrder> {
  const { packageId, payPriceFen } = purchase
  if (packageId === '' || !(payPriceFen > 0)) throw { message: '金额无效' }
  const order = (await findOpenOrder(purchase, stopped)) ?? (await placeOrder(purchase))
  const { payOrderId, productId = '' } = order
  const { avoidsApple, ...cashier } = options
  const appleProductId = isIosDevice() && packageId && !avoidsApple ? resolveAppleProductId({ productId }, purchase) : ''
  const url = cashierUrl({
    ...cashier,
    amount: yuanText(payPriceFen),
    timeout: Math.round(Math.max(timeLeft(order), LEAST_MS) / 1000),
    payOrderId,
    appleProductId: appleProductId || undefined,
  })
  return { payOrderId, appleProductId, cashierUrl: url }
}

/** Orders anything but a membership, and covers the page meanwhile. Undefined where there is no order; the user has then been told why. */
export const orderRecharge = (purchase: Purchase, payReturnScene?: string): Promise<PlacedOrder | undefined> =>
  whileSending(stopped =>
    orderPackage(purchase, { orderType: 'recharge', payReturnScene: payReturnScene || undefined }, stopped),
  ).catch(failure => void toastError(failure, '下单失败，请重试'))

/** Leads to where an order is paid. */
export function openCashier(url: string): void {
  if (!openPage(url)) showToast('跳转收银台失败，请重试')
}
