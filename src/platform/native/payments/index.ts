import { orCancelled, shellPlugin } from '../shell'
import { browserPayments } from './browserPayments'

/** What WeChat asks for to show a prepared payment. */
export type WechatOrder = Record<string, string>

/**
 * What Apple tells of a purchase, under names that differ between versions of the shell, but for the `productid` and the
 * `username` that it was bought with.
 */
export type AppleTransaction = Record<string, unknown>

/** Purchases through Apple. They are the user's once the app has finished them, and come back until then. */
export interface AppleChannel {
  id: string
  /** Rejects for a product that the store does not offer. */
  requestProduct(productIds: string[]): Promise<unknown>
  /** Leaves the transaction unfinished. Apple may drop the `username`. Rejects also when the user changes their mind. */
  buy(purchase: { productid: string; username: string; manualFinishTransaction: true }): Promise<AppleTransaction>
  /** What was bought and not finished, in this run of the app or an earlier one. */
  unfinishedTransactions?(): Promise<AppleTransaction[]>
  finishTransaction?(transaction: AppleTransaction): Promise<unknown>
}

export interface PaymentService {
  /** Resolves when the user has paid. The answer may come late, or never when the app was closed meanwhile. */
  payWithWechat(order: WechatOrder): Promise<unknown>
  /** The stores that sell through the phone; Apple's is "appleiap". */
  channels(): Promise<AppleChannel[]>
  finishTransaction?(transaction: AppleTransaction): Promise<unknown>
}

export const paymentService = (): PaymentService => shellPlugin<PaymentService>('payments') ?? browserPayments

/** Rejects when the payment failed. */
export const payWithWechat = (order: WechatOrder): Promise<'paid' | 'cancelled'> =>
  paymentService()
    .payWithWechat(order)
    .then(() => 'paid' as const, orCancelled)
