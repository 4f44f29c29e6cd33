import { onScopeDispose, readonly, ref } from 'vue'
import { getPayOrder } from '@/api/payments'
import { answerMessage } from '@/core/answer'
import { settlePayments } from '@/features/payments/settle'
import { isAppInFront } from '@/platform/app'
import { showToast } from '@/platform/feedback'
import { pause } from '@/platform/pause'

const ASK_EVERY_MS = 3000
const MOST_QUESTIONS = 10

async function isOrderPaid(payOrderId: string): Promise<boolean> {
  await settlePayments()
  return getPayOrder(payOrderId).then(
    ({ isPaid }) => isPaid,
    () => false,
  )
}

/**
 * Lets the user pay for an order; `pay` answers what went wrong, if anything did, or an empty text when they know. Before
 * they are told, the server is asked: an earlier attempt may have succeeded.
 */
export async function payUnlessPaid(payOrderId: string, pay: () => Promise<string | undefined>): Promise<boolean> {
  const problem = await pay().catch(failure => answerMessage(failure, '提交支付订单失败，请重试'))
  if (problem === undefined || (await isOrderPaid(payOrderId))) return true
  if (problem) showToast(problem)
  return false
}

/**
 * A payment from the press of its button on: deaf to further presses until it has failed, and for good once it has
 * succeeded. The phone's word may come late or never, so the server is asked too. `complete` runs once.
 */
export function usePayment(payOrderId: string, complete: () => unknown) {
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
    showToast('暂未查询到支付结果，若已扣款请勿重复支付')
  }

  return {
    state: readonly(state),
    /** `payOnPhone` answers whether the user has paid, and tells them why not. */
    async pay(payOnPhone: () => Promise<boolean>) {
      if (state.value !== 'open') return
      state.value = 'busy'
      const own = ++attempt
      void askServer(own)
      if (await payOnPhone()) succeed()
      else if (own === attempt && state.value === 'busy') state.value = 'open'
    },
  }
}
