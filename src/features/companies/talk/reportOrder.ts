import { generateConversationFile } from '@/api/conversations'
import { listRechargePackages, PACKAGE_TYPES, type RechargePackage } from '@/api/wallet'
import { beanText } from '@/core/money'
import { toastError } from '@/core/toasts'
import { useAction } from '@/core/useAction'
import { useLoad } from '@/core/useLoad'
import type { Part } from '@/features/conversation/types'
import { useConversationPage } from '@/features/conversation/useConversationPage'
import { useBeanPay } from '@/features/generation/useBeanPay'
import { hasJustRecharged } from '@/features/payments/returns'
import { awaitBalance, spendBeans } from '@/features/payments/spendBeans'
import { translateText } from '@/i18n'
import { confirm, showOverlay, showToast } from '@/platform/feedback'
import { CREDIT_REPORT } from './companies'
import { priceText, reportOffersOf } from '@/features/companies/reportOffers'

/** What a full credit report costs; undefined when nothing can be bought. */
export function findReportPrice(packages: readonly RechargePackage[]): number | undefined {
  const offers = reportOffersOf(packages)
  return (offers.find(({ tier }) => tier === 'basic') ?? offers[0])?.price
}

/** The same for all companies; the newest price counts. */
export const reportPrice = useLoad(async () => findReportPrice((await listRechargePackages(PACKAGE_TYPES.fullReport)).packages))

/** Buys the full credit report of a company for gold beans; the server then makes it in the background. */
export function useReportOrder() {
  const page = useConversationPage()
  const beans = useBeanPay()

  async function make(part: Part<'company'>, price: number) {
    const { conversation } = page
    const { name, creditCode } = part.company
    const end = conversation.begin({})
    part.isOrdered = true
    try {
      const order = { memoryId: conversation.id, type: CREDIT_REPORT, name, creditCode }
      const word = await spendBeans(price, () => generateConversationFile(order))
      if (word) showToast(word)
    } catch (failure) {
      part.isOrdered = false
      toastError(failure, '提交生成失败')
    } finally {
      end()
    }
  }

  return useAction(async (part: Part<'company'>) => {
    const { name } = part.company
    const endOverlay = showOverlay('处理中...')
    await reportPrice.run()
    const price = reportPrice.failed ? undefined : reportPrice.data
    const isEnough = (held: number) => held >= (price ?? 0)
    const balance = await awaitBalance(isEnough, hasJustRecharged(beans.scene) ? 5 : 1).finally(endOverlay)
    if (price === undefined) return showToast('套餐配置异常')
    if (balance === undefined) return showToast('获取用户信息失败')
    if (balance < price) {
      const shortageContext = translateText('{name}完整征信报告', { name })
      return beans.sheet?.open({ requiredBeans: price, currentBalance: balance, shortageContext, skipWalletRefresh: true })
    }
    const cost = translateText('将为「{name}」生成完整企业征信报告，本次需支付 {price}。', { name, price: priceText(price) })
    const held = translateText('当前余额：{count} 金豆', { count: beanText(balance) })
    const isWanted = await confirm({
      title: '确认生成征信报告',
      text: [cost, held].join('\n'),
      cancelText: '取消',
      confirmText: '确认生成',
    })
    if (isWanted) await make(part, price)
  })
}
