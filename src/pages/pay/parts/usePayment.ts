import { onScopeDispose, readonly, ref } from 'vue'
import type { MembershipOpenRequest, PaySubmission } from '@/api/payments'
import { answerMessage, isAnswered } from '@/core/answer'
import type { CashierQuery } from '@/features/payments/cashierQuery'
import { mayPay } from '@/features/payments/bought'
import { NO_ROOM, noteOrder, ownOrder } from '@/features/payments/orders'
import { resultOf } from '@/features/payments/result'
import { settleOrder, settlePayments } from '@/features/payments/settle'
import { isAppInFront } from '@/platform/app'
import { showToast } from '@/platform/feedback'
import { currentPage } from '@/platform/pages'
import { pause } from '@/platform/pause'

const ASK_EVERY_MS = 3000
const MOST_QUESTIONS = 10

/** The order decides what is opened; the rest is what the user was shown. */
export const membershipOf = ({ payOrderId, amount, plan, level }: CashierQuery): MembershipOpenRequest => ({
  memberLevelId: level === null ? null : level + 1,
  durationType: plan,
  payAmount: amount,
  orderId: payOrderId,
  autoRenew: plan === 'monthly' ? 1 : 0,
})

/** Whether an order is paid, as the phone has heard, or else the server. */
async function isOrderPaid(payOrderId: string): Promise<boolean> {
  await settlePayments()
  await settleOrder(payOrderId)
  return !!ownOrder(payOrderId)?.paidAt
}

/**
 * Has an order prepared and lets the user pay for it; `pay` answers what went wrong, if anything did, or an empty text when they
 * know. Before they are told, the server is asked: an earlier attempt may have succeeded.
 */
export async function payUnlessPaid(
  payOrderId: string,
  submit: () => Promise<PaySubmission>,
  pay: (submission: PaySubmission) => Promise<string | undefined>,
): Promise<boolean> {
  const page = currentPage()
  // Whoever has left meanwhile is not asked for money.
  const prepare = async () => {
    const submission = await submit()
    return currentPage() === page ? pay(submission) : ''
  }
  const problem = await prepare().catch(failure => {
    if (isAnswered(failure)) noteOrder(payOrderId, { isRefused: true })
    return answerMessage(failure, '提交支付订单失败，请重试')
  })
  if (problem === undefined || (await isOrderPaid(payOrderId))) return true
  if (problem) showToast(problem)
  return false
}

/**
 * The payment at a cashier: deaf to further presses until it has failed, and for good once it has succeeded. The phone's word may
 * come late or never, so the server is asked too. `complete` runs once.
 */
export function usePayment(cashier: CashierQuery, complete: () => unknown) {
  const { payOrderId, orderType } = cashier
  const state = ref<'open' | 'busy' | 'paid'>('open')
  let attempt = 0
  onScopeDispose(() => attempt++)

  function succeed() {
    if (state.value === 'paid') return
    state.value = 'paid'
    complete()
  }

  /** Time counts only in front: elsewhere the user may still be paying. */
  async function askServer(own: number) {
    const isOver = () => own !== attempt || state.value !== 'busy'
    for (let asked = 0; asked < MOST_QUESTIONS;) {
      await pause(ASK_EVERY_MS)
      if (isOver()) return
      if (!isAppInFront()) continue
      asked++
      if (await isOrderPaid(payOrderId)) return succeed()
    }
    if (isOver()) return
    state.value = 'open'
    showToast(resultOf(ownOrder(payOrderId)).text)
  }

  return {
    state: readonly(state),
    /** An earlier attempt at an order of this phone may have succeeded. */
    async check() {
      if (ownOrder(payOrderId) && (await isOrderPaid(payOrderId))) succeed()
    },
    /** `payOnPhone` answers whether the user has paid, and tells them why not. */
    async pay(payOnPhone: () => Promise<boolean>) {
      if (state.value !== 'open') return
      if (ownOrder(payOrderId)?.paidAt) return succeed()
      // Whatever happens from here on, the membership is opened once its order is paid.
      const membership = ['recharge', 'credit_unlock'].includes(orderType) ? undefined : membershipOf(cashier)
      if (!noteOrder(payOrderId, { membership })) return showToast(NO_ROOM.message)
      state.value = 'busy'
      const own = ++attempt
      // Whoever has left meanwhile is not asked for money.
      const isWanted = (await mayPay(payOrderId)) && own === attempt
      if (isWanted) void askServer(own)
      if (isWanted && (await payOnPhone())) succeed()
      else if (own === attempt && state.value === 'busy') state.value = 'open'
    },
  }
}
