import { getPayOrder, openMembershipAfterPay, type MembershipOpenRequest } from '@/api/payments'
import { isLoggedIn } from '@/core/session'
import { showResultToast } from '@/core/toasts'
import { isIosDevice } from '@/platform/device'
import { findAppleTransactions, finishPendingAppleTransaction, redeemAppleTransaction } from './apple'
import { attempt, dropClaim, isClaim, keepClaim, ownClaims, type Claim } from './claims'

const openMembership = (claim: Claim<'membership'>): Promise<void> =>
  attempt(claim, async () => {
    if (!claim.isPaid && !(await getPayOrder(claim.payOrderId)).isPaid) return
    await openMembershipAfterPay(claim.content)
    dropClaim('membership', claim.payOrderId)
  })

/** Opens the membership that was just paid for. What fails now is done later; the user has paid either way. */
export const openPaidMembership = (request: MembershipOpenRequest): Promise<void> =>
  openMembership(keepClaim('membership', request.orderId, request, true)).catch(() => undefined)

async function settleAll(): Promise<void> {
  if (isIosDevice()) await finishPendingAppleTransaction()
  // Apple's purchases first: with them the orders of memberships are paid.
  const found = isIosDevice() ? await findAppleTransactions().catch(() => []) : []
  const claimed = ownClaims().filter(claim => isClaim(claim, 'apple'))
  const purchases = new Map([
    ...found.map(({ payOrderId, transaction }) => [payOrderId, transaction] as const),
    ...claimed.map(({ payOrderId, content }) => [payOrderId, content] as const),
  ])
  for (const [payOrderId, transaction] of purchases) {
    await redeemAppleTransaction(transaction, payOrderId).then(
      ({ answer }) => showResultToast(answer, '支付成功，请等待到账'),
      () => undefined,
    )
  }
  for (const claim of ownClaims()) if (isClaim(claim, 'membership')) await openMembership(claim).catch(() => undefined)
}

let running: Promise<void> | undefined

/** Asks the server again for everything that was paid for and has not come. Never rejects. */
export function settlePayments(): Promise<void> {
  if (!isLoggedIn()) return Promise.resolve()
  running ??= settleAll().finally(() => (running = undefined))
  return running
}
