import { computed, watch } from 'vue'
import { getPayPrivileges, type ReportAnswer } from '@/api/payments'
import { listRechargePackages, PACKAGE_TYPES } from '@/api/wallet'
import { session } from '@/core/session'
import { toastError } from '@/core/toasts'
import { useAction } from '@/core/useAction'
import { useLoad } from '@/core/useLoad'
import { whileLoading } from '@/core/waiting'
import type { BeanSheetOpenOptions } from '@/features/payments/beanSheet'
import { remakeTask } from '@/features/history/remakeTask'
import { mayBuy } from '@/features/payments/bought'
import { openOrder, takeOldReports, type Company, type CreditReport, type ReportOrder } from '@/features/payments/ownReports'
import { payWithBeans } from '@/features/payments/payWithBeans'
import { priceText, reportOffersOf, type CreditReportTier, type ReportOffer } from '@/features/payments/reportOffers'
import { countListed, earlierReport, findReports, loadReports, takeListed } from '@/features/payments/reports'
import { translateText } from '@/i18n'
import { confirm, showToast } from '@/platform/feedback'
import { awaitReport, isAsked, orderOrFetchReport } from './reportQuestions'

const LOOK_EVERY_MS = 10_000
const IS_MAKING = '正在为您生成征信报告，请稍候…'

interface Screen {
  /** The name may come later. */
  company: { readonly name: string; readonly esId: string }
  openBeanSheet: (options: BeanSheetOpenOptions) => unknown
  /** Shows what is for sale, with a report of this tier chosen. */
  scrollToBeanCard: (tier?: CreditReportTier) => unknown
  openReport: (report: CreditReport) => unknown
}

/** Buys credit reports of a company, for beans or with what a membership brings, and follows them until they are there. */
export function useCreditReport({ company, openBeanSheet, scrollToBeanCard, openReport }: Screen) {
  const own = computed((): Company => ({ accountId: session.accountId, esId: company.esId, name: company.name }))
  const bought = computed(() => {
    const { orders, ...reports } = findReports(own.value)
    const isUnsure = (order: ReportOrder) => order.isUnsure && !isAsked(own.value, order)
    return { orders: orders.map(order => ({ ...order, isUnsure: isUnsure(order) })), ...reports }
  })
  watch(
    () => !!company.esId && company.name,
    isKnown => isKnown && takeOldReports(own.value),
    { immediate: true },
  )
  /** Further orders wait. */
  const isMaking = computed(() => bought.value.isMaking || bought.value.orders.some(({ isUnsure }) => !isUnsure))

  /** What the user may have included, or has bought already, on whichever phone. */
  const privileges = useLoad(async () => {
    const [held] = await Promise.all([getPayPrivileges(), loadReports()])
    for (const order of bought.value.orders) if (!isAsked(own.value, order)) takeListed(own.value, order)
    return held
  })
  // Nothing tells when a report is there that another phone has ordered.
  watch(
    () => bought.value.isMaking,
    (isMaking, _, onCleanup) => {
      const looking = isMaking && setInterval(privileges.run, LOOK_EVERY_MS)
      if (looking) onCleanup(() => clearInterval(looking))
    },
    { immediate: true },
  )
  const countOf = (tier: CreditReportTier): number => privileges.data?.[`${tier}Reports`] ?? 0
  const offers = useLoad(async () => reportOffersOf((await listRechargePackages(PACKAGE_TYPES.creditReport)).packages))

  /** What the server sells now, and what may be drawn: no order goes by older news. Undefined once the user has left the page. */
  const loadCreditReportOptions = (): Promise<readonly ReportOffer[] | undefined> =>
    whileLoading(async () => {
      await Promise.all([offers.run(), privileges.run()])
      if (offers.failed) throw { message: '加载套餐失败，请稍后重试' }
      if (privileges.failed) throw { message: '获取用户信息失败' }
      return offers.data
    }, '处理中...')

  async function follow(order: ReportOrder, answer?: ReportAnswer) {
    const company = own.value
    try {
      const isReady = await whileLoading(() => awaitReport(company, order, answer), IS_MAKING)
      if (isReady) void showReportReadyModal()
    } catch (failure) {
      toastError(failure, '获取报告链接失败')
    } finally {
      void privileges.run()
    }
  }

  async function showReportReadyModal() {
    const text = '您的征信报告已生成，可立即导出查看。'
    const wanted = await confirm({ title: '报告生成完成', text, confirmText: '查看报告', cancelText: '稍后' })
    if (wanted && bought.value.report) openReport(bought.value.report)
  }

  /** If the report was made unheard, the question orders another one, and the server takes for it what is left now. */
  async function isCheckWanted({ tier, packageId }: ReportOrder, current: readonly ReportOffer[]) {
    const offer = current.find(one => one.packageId === packageId)
    if (!offer) throw { message: '套餐配置异常' }
    if (!offer.price) return true
    const cost = countOf(tier) ? translateText('1 次权益') : priceText(offer.price)
    return confirm({
      title: '上次的结果没有收到',
      text: translateText('如果报告那时已经生成，再次查看会重新生成一份，并再次扣除 {cost}。是否继续？', { cost }),
      confirmText: '继续查看',
      cancelText: '取消',
    })
  }

  async function checkOrder(order: ReportOrder) {
    const current = await loadCreditReportOptions()
    if (!current) return
    // The server may list by now what has become of it: asked for what it has handed out, it would make another.
    const open = openOrder(own.value, order)
    if (!open) return showReportReadyModal()
    if (open.isUnsure && !(await isCheckWanted(order, current))) return
    await follow(order)
  }

  async function payForReport({ packageId, tier, price }: ReportOffer) {
    const company = own.value
    const open = openOrder(company, { packageId })
    if (open) return checkOrder(open)
    const current = await loadCreditReportOptions()
    if (!current) return
    const sold = current.find(offer => offer.packageId === packageId)
    if (sold?.price !== price) return showToast('套餐价格已变更，请确认后再支付')
    // Another phone may have begun with one since. Whoever has one hears that before any beans are sold for it.
    const choice = await mayBuy(earlierReport(bought.value, true))
    if (choice === 'instead' && (await remakeTask(bought.value.fromTalks[0]!.id))) void privileges.run()
    if (choice !== 'yes') return
    const order: ReportOrder = { packageId, tier, price, source: 'beans', listed: countListed(company) }
    const paid = await payWithBeans({
      price,
      offerBeans: currentBalance => openBeanSheet({ requiredBeans: price, currentBalance, skipWalletRefresh: true }),
      send: () => orderOrFetchReport(company, order),
      during: IS_MAKING,
    })
    if (paid?.answer) return follow(order, paid.answer)
    // A lost answer may have brought the report: then the next question pays for another. A late one may have come by now.
    const unanswered = paid && openOrder(company, order)
    if (unanswered) await checkOrder(unanswered)
  }

  async function drawReport(tier: CreditReportTier) {
    const company = own.value
    const current = await loadCreditReportOptions()
    if (!current) return
    if (!countOf(tier)) return showToast(tier === 'premium' ? 'AI解读次数不足' : '征信报告次数不足')
    const offer = current.find(one => one.tier === tier) ?? current[0]
    if (!offer) return showToast('套餐配置异常')
    const { packageId, price } = offer
    const open = openOrder(company, { packageId })
    await (open ? checkOrder(open) : follow({ packageId, tier, price, source: 'privilege', listed: countListed(company) }))
  }

  /** Another report of the same tier, or the way to buy one. */
  async function regenerate({ tier }: CreditReport) {
    if (countOf(tier)) {
      const text = '将消耗 1 次权益重新生成报告；当前报告会保留在「历史报告」中，可随时点击查看。是否继续？'
      const isSure = await confirm({ title: '重新生成报告', text, confirmText: '继续', cancelText: '取消' })
      return isSure ? drawReport(tier) : undefined
    }
    const text = tier === 'premium' ? '征信报告+AI解读次数不足，是否前往购买？' : '征信报告次数不足，是否前往购买？'
    if (await confirm({ title: '提示', text, confirmText: '去购买', cancelText: '取消' })) scrollToBeanCard(tier)
  }

  /** One at a time, whichever button begins it. */
  const work = useAction((begin: () => Promise<unknown>) => begin().catch(failure => toastError(failure, '操作失败')))
  const order = (begin: () => Promise<unknown>) => {
    if (!company.name) return showToast('企业名称缺失')
    if (isMaking.value) return showToast('报告正在生成中')
    return work.run(begin)
  }

  return {
    bought,
    offers,
    privileges,
    countOf,
    work,
    isMaking,
    checkOrder: (open: ReportOrder) => work.run(() => checkOrder(open)),
    payCreditReportWithBeans: (offer: ReportOffer) => order(() => payForReport(offer)),
    useReportPrivilege: (tier: CreditReportTier) => order(() => drawReport(tier)),
    regenerateWithPrivilege: (report: CreditReport) => order(() => regenerate(report)),
  }
}
