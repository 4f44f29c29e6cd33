import type { RechargePackage } from '@/api/wallet'
import { firstOf, numberOf, textOf } from '@/core/answer'
import { beanText } from '@/core/money'
import { translateText } from '@/i18n'

/** "premium" holds the AI's reading too. */
export type CreditReportTier = 'basic' | 'premium'

/** A credit report that can be bought. */
export interface ReportOffer {
  packageId: string
  name: string
  description: string
  /** In hundredths of a bean, which are fen. */
  price: number
  tier: CreditReportTier
}

const DESCRIPTIONS: Readonly<Record<CreditReportTier, string>> = {
  basic: '获取8大板块48项完整企业征信数据',
  premium: '全部征信数据 + AI四维信用评估 + 风险提醒 + 合作决策建议',
}

/** Some packages name their price in yuan, and `amount` is fen where it is that large. */
function priceOf({ fields: { payPrice, price, priceYuan, amount } }: RechargePackage): number {
  const yuan = firstOf(price, priceYuan, numberOf(amount) > 500 ? numberOf(amount) / 100 : amount)
  return Math.round(Number(firstOf(payPrice) ?? 100 * Number(yuan)))
}

/** Packages with more than the bare report: marked or named so, or the last of several. */
function isPremium({ name, recommended, hot, fields }: RechargePackage, i: number, all: readonly unknown[]): boolean {
  const { tier, packageType, packageLevel, includeAi, aiInterpretation, aiEnable, tag, sort } = fields
  return (
    [tier, packageType, packageLevel].includes('premium') ||
    [includeAi, aiInterpretation, aiEnable].includes(true) ||
    /AI|解读/i.test(name) ||
    recommended ||
    hot ||
    tag === '推荐' ||
    Number(sort) === 1 ||
    (i > 0 && i === all.length - 1)
  )
}

/** Nobody agrees to a price that cannot be read: such packages are left out. */
export const reportOffersOf = (packages: readonly RechargePackage[]): ReportOffer[] =>
  packages
    .filter(({ packageId }) => /^\d+$/.test(packageId))
    .map((row, i, all) => {
      const { description, subTitle, detail, intro } = row.fields
      const tier = isPremium(row, i, all) ? ('premium' as const) : ('basic' as const)
      return {
        packageId: row.packageId,
        name: row.name || '套餐',
        description: textOf(description, row.remark, subTitle, detail, intro) || DESCRIPTIONS[tier],
        price: priceOf(row),
        tier,
      }
    })
    .filter(({ price }) => price >= 0)

export const priceText = (price: number): string =>
  price ? translateText('{count} 金豆', { count: beanText(price) }) : translateText('免费')
