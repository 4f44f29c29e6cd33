import { getPayOrder, openMembershipAfterPay } from '@/api/payments'
import { isLoggedIn } from '@/core/session'
import { showResultToast } from '@/core/toasts'
import { isIosDevice } from '@/platform/device'
import { pause } from '@/platform/pause'
import { findAppleTransactions, finishPendingAppleTransaction, redeemAppleTransaction } from './apple'
import { noteOrder, ownOrder, ownOrders } from './orders'
import { shareRun } from './shareRun'

const PATIENCE_MS = 5000

/** Nobody waits longer for what can come later. */
const soon = (work: Promise<unknown>): Promise<void> => Promise.race([work, pause(PATIENCE_MS)]).then(() => undefined)

async function handOut(payOrderId: string): Promise<void> {
  if (!ownOrder(payOrderId)?.paidAt && (await getPayOrder(payOrderId).catch(() => undefined))?.isPaid)
    noteOrder(payOrderId, { paidAt: Date.now(), isNews: true })
  // Meanwhile the phone may have heard of the payment, and somebody else may have signed in.
  const order = ownOrder(payOrderId)
  if (!order?.paidAt || !order.membership) return
  await openMembershipAfterPay(order.membership)
  noteOrder(payOrderId, { membership: undefined })
}

/**
 * Hands out what an order has paid for. With `isPaid` the user is being told that it is paid, else the server is asked. What fails now
 * is done later, and `ownOrder` tells how it stands. Never rejects.
 */
export function settleOrder(payOrderId: string, { isPaid = false } = {}): Promise<void> {
  if (isPaid) noteOrder(payOrderId, { paidAt: Date.now(), isNews: false })
  return soon(shareRun(`settle ${payOrderId}`, () => handOut(payOrderId)).catch(() => undefined))
}

async function settleAll(): Promise<void> {
  if (isIosDevice()) {
    await finishPendingAppleTransaction()
    await findAppleTransactions().catch(() => undefined)
  }
  // Apple's purchases first: with them the orders of memberships are paid.
  for (const { payOrderId, transaction } of ownOrders()) {
    if (!transaction) continue
    await redeemAppleTransaction(transaction, payOrderId).then(
      ({ answer }) => showResultToast(answer, '支付成功，请等待到账'),
      () => undefined,
    )
  }
  await Promise.all(ownOrders().map(({ payOrderId, membership }) => membership && settleOrder(payOrderId)))
}

/** Asks the server again for everything that was paid for and has not come. Never rejects. */
export const settlePayments = (): Promise<void> => (isLoggedIn() ? soon(shareRun('settle all', settleAll)) : Promise.resolve())
