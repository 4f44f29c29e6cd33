import { shallowReactive } from 'vue'
import { getMemberPrivileges, getPayPrivileges } from '@/api/payments'
import { listRechargePackages, PACKAGE_TYPES } from '@/api/wallet'
import { toastError } from '@/core/toasts'
import { useAction } from '@/core/useAction'
import { useLoad } from '@/core/useLoad'
import { whileLoading } from '@/core/whileLoading'
import { reportOffersOf, type CreditReportTier, type ReportOffer } from '@/features/companies/reportOffers'
import type { BeanSheetOpenOptions } from '@/features/payments/beanSheet'
import { translateText } from '@/i18n'
import { confirm, showOverlay, showToast } from '@/platform/feedback'
import { pause } from '@/platform/pause'
import { archiveReport, loadArchivedReports, restoreLastReport, saveLastReport, type CreditReport } from './keptReports'

const ASK_EVERY_MS = 3000
const ASK_FOR_MS = 90_000

type Order = Pick<CreditReport, 'tier' | 'source' | 'packageId'>

interface Screen {
  /** The name may come later. */
  company: { name: string; readonly esId: string }
  openBeanSheet: (options: BeanSheetOpenOptions) => unknown
  /** Shows what is for sale, with a report of this tier chosen. */
  scrollToBeanCard: (tier?: CreditReportTier) => unknown
  openReport: (report: CreditReport) => unknown
}

/** Buys credit reports of a company, for beans or with what a membership brings, and follows them until they are there. */
export function useCreditReport({ company, openBeanSheet, scrollToBeanCard, openReport }: Screen) {
  const keptBy = company.esId || company.name
  const kept = shallowReactive({
    /** What was bought last; its address is empty while the server makes it. */
    report: restoreLastReport(keptBy),
    archive: loadArchivedReports(keptBy),
  })
  const privileges = useLoad(getPayPrivileges)
  const offers = useLoad(async () => reportOffersOf((await listRechargePackages(PACKAGE_TYPES.creditReport)).packages))

  /** The first question about an order begins a report, which takes the place of the last one. */
  async function ask(order: Order, isNew: boolean) {
    const { url, status } = await getMemberPrivileges(order.packageId, company.name, company.esId)
    const isBegun = !!url || status === 1 || status === 2
    if (isBegun) {
      if (isNew && kept.report?.url) kept.archive = archiveReport(kept.archive, kept.report, keptBy)
      kept.report = { ...order, url, generatedAt: url ? Date.now() : 0 }
      saveLastReport(kept.report, keptBy, company.name)
    }
    return { isReady: !!url, isBegun, goesOn: status === 1 }
  }

  const askUntilReady = (order: Order, isNew: boolean) =>
    whileLoading(async signal => {
      for (const end = Date.now() + ASK_FOR_MS; ; await pause(ASK_EVERY_MS)) {
        const { isReady, isBegun, goesOn } = await ask(order, isNew)
        if (isReady || signal.aborted) return isReady
        if (!goesOn) throw { message: '报告暂未就绪，请稍后重试' }
        if (Date.now() + ASK_EVERY_MS > end) throw { message: '报告生成超时，请稍后重试' }
        isNew &&= !isBegun
      }
    }, translateText('正在为您生成征信报告，请稍候…'))

  const generation = useAction(async (order: Order, isNew: boolean) => {
    try {
      if (!(await askUntilReady(order, isNew))) return
    } catch (failure) {
      return toastError(failure, '获取报告链接失败')
    } finally {
      void privileges.run()
    }
    void showReportReadyModal()
  })

  async function showReportReadyModal() {
    const text = '您的征信报告已生成，可立即导出查看。'
    const wanted = await confirm({ title: '报告生成完成', text, confirmText: '查看报告', cancelText: '稍后' })
    if (wanted && kept.report) openReport(kept.report)
  }

  /** Coming back to the page, the user sees what they may draw now, and a report that has become ready meanwhile. */
  async function refresh() {
    const { report } = kept
    if (report && !report.url && !generation.running) void ask(report, false).catch(() => undefined)
    await privileges.run()
  }

  /** The offers as the server has them now. */
  async function loadCreditReportOptions(): Promise<readonly ReportOffer[]> {
    await offers.run()
    if (offers.failed) throw { message: '加载套餐失败，请稍后重试' }
    return offers.data!
  }

  async function payForReport(offer: ReportOffer) {
    if (!company.name) return showToast('企业名称缺失')
    const { report } = kept
    // It is paid for.
    if (report && !report.url && report.packageId === offer.packageId) return void generation.run(report, false)
    const isSure =
      !report?.url ||
      (await confirm({
        title: '提示',
        text: '您已生成过征信报告，再次支付将重新生成报告；当前报告会保留在「历史报告」中，可随时点击查看。是否继续？',
        confirmText: '继续生成',
        cancelText: '取消',
      }))
    if (!isSure) return
    const endOverlay = showOverlay('处理中...')
    const [current, { beans }] = await Promise.all([loadCreditReportOptions(), getPayPrivileges()]).finally(endOverlay)
    const sold = current.find(({ packageId }) => packageId === offer.packageId)
    if (sold?.price !== offer.price) return showToast('套餐价格已变更，请确认后再支付')
    if (beans < offer.price) return openBeanSheet({ requiredBeans: offer.price, currentBalance: beans })
    void generation.run({ tier: offer.tier, packageId: offer.packageId, source: 'beans' }, true)
  }
  const payCreditReportWithBeans = useAction((offer: ReportOffer) =>
    payForReport(offer).catch(failure => toastError(failure, '操作失败')),
  )

  const countOf = (tier: CreditReportTier): number => privileges.data?.[`${tier}Reports`] ?? 0

  const useReportPrivilege = useAction(async (tier: CreditReportTier) => {
    if (!company.name) return showToast('企业名称缺失')
    const endOverlay = showOverlay('处理中...')
    try {
      const current = await loadCreditReportOptions()
      const offer = current.find(one => one.tier === tier) ?? current[0]
      if (!offer) return showToast('套餐配置异常')
      void generation.run({ tier, packageId: offer.packageId, source: 'privilege' }, true)
    } catch (failure) {
      toastError(failure, '操作失败')
    } finally {
      endOverlay()
    }
  })

  /** Another report of the same tier, or the way to buy one. */
  async function regenerateWithPrivilege({ tier }: CreditReport) {
    if (countOf(tier)) {
      const text = '将消耗 1 次权益重新生成报告；当前报告会保留在「历史报告」中，可随时点击查看。是否继续？'
      const isSure = await confirm({ title: '重新生成报告', text, confirmText: '继续', cancelText: '取消' })
      if (isSure) await useReportPrivilege.run(tier)
      return
    }
    const text = tier === 'premium' ? '征信报告+AI解读次数不足，是否前往购买？' : '征信报告次数不足，是否前往购买？'
    if (await confirm({ title: '提示', text, confirmText: '去购买', cancelText: '取消' })) scrollToBeanCard(tier)
  }

  return { kept, offers, countOf, generation, refresh, payCreditReportWithBeans, useReportPrivilege, regenerateWithPrivilege }
}
