import { getPayOrder, openMembershipAfterPay } from '@/api/payments'
import { forThisAccount } from '@/core/asker'
import { currentIdentity, isSameIdentity, type Identity } from '@/core/identity'
import { isLoggedIn, session } from '@/core/session'
import { shareRun } from '@/core/shareRun'
import { showResultToast } from '@/core/toasts'
import { syncCurrentIdentity } from '@/features/identity/switchIdentity'
import { isIosDevice } from '@/platform/device'
import { pause } from '@/platform/pause'
import { findAppleTransactions, finishPendingAppleTransaction, redeemAppleTransaction } from './apple'
import { noteOrder, onceRead, ownOrder, ownOrders } from './orders'

const PATIENCE_MS = 5000

/** Nobody waits longer for what can come later. */
const soon = (work: Promise<unknown>): Promise<void> => Promise.race([work, pause(PATIENCE_MS)]).then(() => undefined)

/** A payment service tells the phone at once, and the server perhaps later. */
const SERVER_HEARS_WITHIN_MS = 60_000
const TRY_EVERY_MS = 3000
/** A server that has let several questions pass may be slow, and have done it long ago. */
const SLOW_SERVER_MS = 120_000

/** The server opens a membership for the identity in use. */
async function isInUse(holder: Identity): Promise<boolean> {
  await syncCurrentIdentity()
  return isSameIdentity(holder, currentIdentity())
}

/** Has the server ask the payment service, which brings the beans too, and notes whether it is paid. Never rejects. */
const readOrder = (payOrderId: string): Promise<void> =>
  getPayOrder(payOrderId)
    .then(({ isPaid }) => {
      const isKnown = ownOrder(payOrderId)?.paidAt
      if (isPaid) noteOrder(payOrderId, { isBooked: true, ...(!isKnown && { paidAt: Date.now(), isNews: true }) })
    })
    .catch(() => undefined)

/** Reads the order and, where it has paid for a membership, has that opened, until the server has had its time for it. */
async function handOut(payOrderId: string): Promise<void> {
  const checkAccount = forThisAccount()
  const reading = readOrder(payOrderId)
  // Where the phone knows that it is paid, the membership need not wait.
  if (!ownOrder(payOrderId)?.paidAt) await reading
  for (;;) {
    // Meanwhile the phone may have heard of the payment, and somebody else may have signed in.
    const { paidAt, membership, holder } = ownOrder(payOrderId) ?? {}
    if (!paidAt || !membership) return
    const isOverdue = () => Date.now() - paidAt > SERVER_HEARS_WITHIN_MS
    try {
      if (holder && !(await isInUse(holder))) return
      await openMembershipAfterPay(membership, isOverdue() ? SLOW_SERVER_MS : undefined)
      noteOrder(payOrderId, { membership: undefined })
      // Wherever the membership stands, it is there at once.
      return void syncCurrentIdentity().catch(() => undefined)
    } catch {
      if (isOverdue()) return
    }
    await pause(TRY_EVERY_MS)
    checkAccount()
    await readOrder(payOrderId)
  }
}

const settle = (payOrderId: string): Promise<void> =>
  shareRun(`settle ${payOrderId}`, () => handOut(payOrderId)).catch(() => undefined)

/**
 * Hands out what an order has paid for. With `isPaid` the phone knows that it is, and is telling the user unless that stays news to
 * them; else the server is asked. What fails now is done later, and `ownOrder` tells how it stands. Never rejects.
 */
export function settleOrder(payOrderId: string, { isPaid = false, isNews = false } = {}): Promise<void> {
  const known = ownOrder(payOrderId)
  if (isPaid) noteOrder(payOrderId, { paidAt: known?.paidAt ?? Date.now(), isNews: known?.isNews ?? true })
  if (isPaid && !isNews) onceRead(() => noteOrder(payOrderId, { isNews: false }))
  return soon(settle(payOrderId))
}

/** Waits until the server has opened the membership of an order, or has had its time for that. Answers whether it has. */
export async function awaitOpened(payOrderId: string): Promise<boolean> {
  await settle(payOrderId)
  return !ownOrder(payOrderId)?.membership
}

async function settleAll(): Promise<void> {
  if (isIosDevice()) {
    await finishPendingAppleTransaction()
    await findAppleTransactions().catch(() => undefined)
  }
  // Apple's purchases first: with them the orders of memberships are paid.
  for (const { payOrderId } of ownOrders().filter(order => order.transaction)) {
    // Somebody else may have signed in since the last one.
    const transaction = ownOrder(payOrderId)?.transaction
    if (!transaction) continue
    await redeemAppleTransaction(transaction, payOrderId).then(
      ({ answer }) => showResultToast(answer, '支付成功，请等待到账'),
      () => undefined,
    )
  }
  await Promise.all(ownOrders().map(({ payOrderId, membership }) => membership && settleOrder(payOrderId)))
}

/** Asks the server again for everything that was paid for and has not come. Never rejects. */
export const settlePayments = (): Promise<void> =>
  isLoggedIn() ? soon(shareRun(`settle all ${session.accountId}`, settleAll)) : Promise.resolve()
