import { CREDIT_REPORT } from '@/api/executionRecords'
import { listRechargePackages, PACKAGE_TYPES, type RechargePackage } from '@/api/wallet'
import { beanText } from '@/core/money'
import { session } from '@/core/session'
import { toastError } from '@/core/toasts'
import { useAction } from '@/core/useAction'
import { useLoad } from '@/core/useLoad'
import type { Part } from '@/features/conversation/types'
import { useConversationPage } from '@/features/conversation/useConversationPage'
import { orderWork, useBeanPay } from '@/features/generation/useBeanPay'
import { remakeTask } from '@/features/history/remakeTask'
import { mayBuy } from '@/features/payments/bought'
import { payWithBeans } from '@/features/payments/payWithBeans'
import { priceText, reportOffersOf } from '@/features/payments/reportOffers'
import { earlierReport, findReports, loadReports } from '@/features/payments/reports'
import { translateText } from '@/i18n'
import { confirm, showToast } from '@/platform/feedback'
import type { Company } from './companies'

/** What a full credit report costs; undefined when nothing can be bought. */
export function findReportPrice(packages: readonly RechargePackage[]): number | undefined {
  const offers = reportOffersOf(packages)
  return (offers.find(({ tier }) => tier === 'basic') ?? offers[0])?.price
}

/** The same for all companies; the newest price counts. */
export const reportPrice = useLoad(async () => findReportPrice((await listRechargePackages(PACKAGE_TYPES.fullReport)).packages))

/** What the server has made, or is making. */
export const listedReports = useLoad(loadReports)

/** What the user has of the company's credit reports already, wherever they were bought. */
export const boughtReports = ({ name, esId }: Company) => findReports({ accountId: session.accountId, name, esId })

function isReportWanted({ name }: Company, price: number, balance: number) {
  const cost = translateText('将为「{name}」生成完整企业征信报告，本次需支付 {price}。', { name, price: priceText(price) })
  const held = translateText('当前余额：{count} 金豆', { count: beanText(balance) })
  return confirm({
    title: '确认生成征信报告',
    text: `${cost}\n${held}`,
    cancelText: '取消',
    confirmText: '确认生成',
  })
}

/** Buys the full credit report of a company for gold beans; the server then makes it in the background. */
export function useReportOrder() {
  const talk = useConversationPage()
  const beans = useBeanPay()

  const order = useAction(async (part: Part<'company'>) => {
    const { conversation } = talk
    const { name, creditCode } = part.company
    await Promise.all([reportPrice.run(), listedReports.run()])
    if (reportPrice.failed || listedReports.failed) return showToast('网络异常，请稍后重试')
    const price = reportPrice.data
    if (price === undefined) return showToast('套餐配置异常')
    // Another talk or phone may have begun with it.
    const reports = boughtReports(part.company)
    const choice = await mayBuy(earlierReport(reports))
    if (choice === 'instead') await remakeTask(reports.fromTalks[0]!.id)
    if (choice !== 'yes') return
    const mark = (isOrdered: boolean) => (part.isOrdered = isOrdered)
    try {
      const paid = await payWithBeans({
        goods: `report on ${name}`,
        comesLater: true,
        price,
        offerBeans(currentBalance) {
          const shortageContext = translateText('{name}完整征信报告', { name })
          beans.offerBeans(conversation, { requiredBeans: price, currentBalance, shortageContext }, () => order.run(part))
        },
        isWanted: balance => isReportWanted(part.company, price, balance),
        send: () => orderWork(conversation, { type: CREDIT_REPORT, name, creditCode }, mark),
      })
      if (paid && !part.task) mark(true)
      if (paid?.answer) showToast(paid.answer)
    } catch (failure) {
      toastError(failure, '提交生成失败')
    }
  })
  return order
}
