import { orCancelled, shellService, type PaymentService, type WechatOrder } from '../shell'
import { browserPayments } from './browserPayments'

/** Throws on a phone that cannot pay. */
export const paymentService = (): PaymentService => shellService('payments', browserPayments)

/** Rejects when the payment failed. */
export const payWithWechat = async (order: WechatOrder): Promise<'paid' | 'cancelled'> =>
  paymentService()
    .payWithWechat(order)
    .then(() => 'paid' as const, orCancelled)
