import { getPayOrder, getPayPrivileges } from '@/api/payments'
import { whileLoading } from '@/core/waiting'
import { MEMBERSHIP_PAGE } from '@/features/membership/ladder'
import { leavePaidNote } from '@/features/membership/paid'
import type { CashierQuery } from '@/features/payments/cashierQuery'
import { noteOrder, onceRead, ownOrder } from '@/features/payments/orders'
import { resultOf } from '@/features/payments/result'
import {
  goToCreditSubmitStatus,
  isAiBeanScene,
  markBeanRechargeSuccess,
  scrollCreditDetailToBeans,
} from '@/features/payments/returns'
import { settleOrder } from '@/features/payments/settle'
import { confirm, showToast } from '@/platform/feedback'
import { goBack, openPages, pageUrl, replacePage, whenInFront, type Page } from '@/platform/pages'
import { pause } from '@/platform/pause'

const CERTIFY = '/packageSettings/pages/entrepreneurCertify/entrepreneurCertify'
const CERTIFY_FORMS: Readonly<Record<string, string>> = { simple: `${CERTIFY}Simple`, full: `${CERTIFY}Full` }

const cashierSuccessUrl = ({ amount, payReturnScene }: CashierQuery): string =>
  pageUrl('/pages/pay/success', { amount, scrollToBean: payReturnScene === 'creditDetail' ? 1 : undefined })

/** Takes the user back to what waits for the payment, on to the form that follows it, or to the word of success. */
function leave(cashier: CashierQuery): boolean {
  const { orderType, payReturnScene: scene, entCertify } = cashier
  const backOr = (url: string) => (openPages().length > 1 ? goBack() : replacePage(url))
  const successUrl = cashierSuccessUrl(cashier)
  if (isAiBeanScene(scene)) return backOr(successUrl)
  if (orderType === 'recharge') return scene === 'creditInfoFill' ? goToCreditSubmitStatus() : replacePage(successUrl)
  if (scene === 'membershipUpgrade') return backOr(`${MEMBERSHIP_PAGE}?paySuccess=1`)
  return replacePage(CERTIFY_FORMS[entCertify] ?? successUrl)
}

const REPORTS_WITHIN_MS = 45_000

/** The server needs a while to count the reports that were paid for. */
async function hasReportRights(): Promise<boolean> {
  for (const deadline = Date.now() + REPORTS_WITHIN_MS; ; await pause(2000)) {
    const { basicReports, premiumReports } = await getPayPrivileges().catch(() => ({ basicReports: 0, premiumReports: 0 }))
    if (basicReports > 0 || premiumReports > 0) return true
    if (Date.now() > deadline) return false
  }
}

async function confirmReportRights(payOrderId: string): Promise<void> {
  const look = async () => {
    await getPayOrder(payOrderId).catch(() => undefined)
    return hasReportRights()
  }
  const found = await whileLoading(look, '确认支付结果...')
  if (found === undefined) return
  await confirm({
    title: found ? '支付成功' : '提示',
    text: found
      ? '已查询到您的报告权益次数，返回详情页后可点击消耗次数生成报告'
      : '暂未查询到权益次数，若已扣款请稍后返回详情页重试',
    confirmText: '确定',
    cancelText: false,
  })
  noteOrder(payOrderId, { isNews: false })
}

/** What follows a payment: its goods, a note for the page that waits for it, and the way back there. */
export async function completeCashierPayment(cashier: CashierQuery, page: Page): Promise<void> {
  const { orderType, payOrderId, payReturnScene: scene, level } = cashier
  await settleOrder(payOrderId, { isPaid: true, isNews: true })
  if (orderType === 'credit_unlock') {
    await confirmReportRights(payOrderId)
    return void whenInFront(page, goBack)
  }
  const { state, text } = resultOf(ownOrder(payOrderId))
  showToast(state === 'whole' ? { text, kind: 'success' } : text)

  markBeanRechargeSuccess(scene, payOrderId)
  if (scene === 'creditDetail') scrollCreditDetailToBeans()
  if (scene === 'membershipUpgrade' && orderType !== 'recharge' && state !== 'waits') leavePaidNote(payOrderId, level ?? 1)

  whenInFront(page, () => {
    leave(cashier)
    onceRead(() => noteOrder(payOrderId, { isNews: false }))
  })
}
