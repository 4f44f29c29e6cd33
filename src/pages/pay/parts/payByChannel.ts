import { submitPayOrder, wechatOrderOf } from '@/api/payments'
import { isHeldByApple, requestApplePurchase } from '@/features/payments/apple'
import type { CashierQuery } from '@/features/payments/cashierQuery'
import { payWithWechat } from '@/platform/native/payments'
import { payUnlessPaid } from './usePayment'

export type PayChannel = 'mock' | 'wechat' | 'apple'

/** Lets the user pay. False when they have not; they know why then. */
export async function payByChannel(channel: PayChannel, cashier: CashierQuery): Promise<boolean> {
  const { payOrderId, appleProductId } = cashier
  // Another service would take the money again.
  if (channel === 'apple' || (await isHeldByApple(payOrderId))) return requestApplePurchase(appleProductId, payOrderId)

  const submit = () => submitPayOrder(payOrderId, channel === 'mock' ? 'mock' : 'wx_app')
  return payUnlessPaid(payOrderId, submit, async submission => {
    if (channel === 'mock') return undefined
    if (!submission.displayContent) return '未获取到支付参数，请重试'
    const order = wechatOrderOf(submission, 'wx_app')
    const end = order && (await payWithWechat(order).catch(() => 'failed'))
    return end === 'paid' ? undefined : '支付失败'
  })
}
