import { hasConsumeCondition } from '@/api/payments'
import { PACKAGE_TYPES } from '@/api/wallet'
import { minuteText } from '@/core/dates'
import { whileLoading } from '@/core/waiting'
import { chooseAction } from '@/platform/feedback'
import { ownOrders, type Order } from './orders'
import { settleOrder } from './settle'

/**
 * The order that has paid for the verification of a company's credit file. The server tells only that the user holds one: it means the
 * last company that they have paid for.
 */
export async function findVerification(esId: string): Promise<Order | undefined> {
  const own = ownOrders().findLast(order => order.esId === esId)
  if (!own) return undefined
  // The phone may not have heard of the payment.
  await settleOrder(own.payOrderId)
  const paid = ownOrders().findLast(order => order.esId && order.paidAt)
  return paid?.esId === esId ? paid : undefined
}

/** When this company's verification was last paid for, as far as this phone knows. */
export function verificationTime(esId: string): string | undefined {
  const order = ownOrders().findLast(order => order.esId === esId && order.paidAt)
  return order && minuteText(order.time)
}

/**
 * Asked before the verification of a company's credit file is sold: whether it is paid for. Where the server's word may mean another
 * company, the user says. Undefined when they have left that open.
 */
export async function isVerificationPaid(esId: string): Promise<boolean | undefined> {
  const look = async () => ({
    order: await findVerification(esId),
    isHeld: await hasConsumeCondition(PACKAGE_TYPES.creditVerification),
  })
  const known = await whileLoading(look, '处理中...')
  if (!known || !known.isHeld || known.order) return known?.isHeld
  const chosen = await chooseAction(['无需购买', '继续购买'], {
    title: '您已购买信用核验',
    text: verificationTime(esId) ? '这家企业的信用核验已付费，无需重复购买。' : '如果是为这家企业购买的，无需再次付费。',
  })
  return chosen === 'cancelled' ? undefined : chosen === 0
}
