import { submitPayOrder, wechatOrderOf } from '@/api/payments'
import { requestApplePurchase } from '@/features/payments/apple'
import { claimOf, keepClaim } from '@/features/payments/claims'
import { payWithWechat } from '@/platform/native/payments'
import { membershipOf, type CashierQuery } from './cashierQuery'
import { payUnlessPaid } from './usePayment'

export type PayChannel = 'mock' | 'wechat' | 'apple'

/** Lets the user pay. False when they have not; they know why then. */
export async function payByChannel(channel: PayChannel, cashier: CashierQuery): Promise<boolean> {
  const { payOrderId, orderType, appleProductId } = cashier
  // Whatever happens from here on, the membership is opened once its order is paid.
  const isMembership = !['recharge', 'credit_unlock'].includes(orderType)
  if (isMembership && !claimOf('membership', payOrderId)) keepClaim('membership', payOrderId, membershipOf(cashier), false)
  if (channel === 'apple') return requestApplePurchase(appleProductId, payOrderId)

  return payUnlessPaid(payOrderId, async () => {
    const submission = await submitPayOrder(payOrderId, channel === 'mock' ? 'mock' : 'wx_app')
    if (channel === 'mock') return undefined
    if (!submission.displayContent) return '未获取到支付参数，请重试'
    const order = wechatOrderOf(submission, 'wx_app')
    const end = order && (await payWithWechat(order).catch(() => 'failed'))
    return end === 'paid' ? undefined : '支付失败'
  })
}
