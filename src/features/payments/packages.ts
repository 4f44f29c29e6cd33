import { listRechargePackages, packageOf, PACKAGE_TYPES, type PackageType, type RechargePackage } from '@/api/wallet'
import { firstOf, numberOf, textOf, type Fields } from '@/core/answer'
import { yuanText } from '@/core/money'
import { toastError } from '@/core/toasts'
import { translateText } from '@/i18n'
import { showToast } from '@/platform/feedback'

/** A package of gold beans, in hundredths: a bean for each yuan, and the bonus on top. */
export interface RechargeTier extends Pick<
  RechargePackage,
  'packageId' | 'payPriceFen' | 'productId' | 'remark' | 'bonus' | 'hot'
> {
  beans: number
  /** In yuan. */
  price: string
}

export const totalBeans = ({ beans, bonus }: { beans: number; bonus: number }): number => beans + bonus

export const rechargeTierOf = (given: RechargePackage): RechargeTier => ({
  packageId: given.packageId,
  payPriceFen: given.payPriceFen,
  productId: given.productId,
  remark: given.remark,
  beans: given.payPriceFen,
  bonus: given.bonus,
  price: yuanText(given.payPriceFen),
  hot: given.bonus > 0 || given.hot || given.recommended,
})

/**
 * A tier as a page hands it over: a package of the server, or whole beans and yuan of an older form, which only the page
 * itself can sell.
 */
export function givenTierOf(given: Fields): RechargeTier {
  const id = firstOf(given.walletRechargePackageId, given.id)
  const payPrice = firstOf(given.payPrice, given.payprice)
  if (id !== undefined && payPrice !== undefined) return rechargeTierOf(packageOf({ ...given, id, payPrice }))
  const beans = 100 * Math.round(numberOf(given.beans))
  const yuan = numberOf(textOf(given.price).replaceAll(',', ''))
  const tier = rechargeTierOf(packageOf({ ...given, payPrice: yuan > 0 ? 100 * yuan : beans }))
  return { ...tier, packageId: '', beans, bonus: 100 * Math.round(numberOf(given.bonus)), hot: given.hot === true }
}

/** The place of the smallest tier that covers what is missing; else of the third, or the last of fewer. */
export function defaultTier(tiers: readonly RechargeTier[], shortfall: number): number {
  const covering = tiers.filter(tier => totalBeans(tier) >= shortfall)
  const smallest = Math.min(...covering.map(totalBeans))
  return covering.length ? tiers.findIndex(tier => totalBeans(tier) === smallest) : Math.max(0, Math.min(2, tiers.length - 1))
}

/** A plan for the verification of a company's credit file. */
export interface CreditVerifyPlan extends Pick<
  RechargePackage,
  'packageId' | 'payPriceFen' | 'productId' | 'packageType' | 'name'
> {
  priceLabel: string
  /** The price that is struck out, or empty. */
  marketPriceLabel: string
  tags: string[]
  recommended: boolean
}

function priceLabelOf(name: string, payPriceFen: number): string {
  const values = { price: yuanText(payPriceFen) }
  if (/年/.test(name)) return translateText('¥{price}/年', values)
  return /月/.test(name) ? translateText('¥{price}/月', values) : `¥${values.price}`
}

export const creditVerifyPlanOf = (given: RechargePackage, i: number, all: readonly unknown[]): CreditVerifyPlan => ({
  packageId: given.packageId,
  payPriceFen: given.payPriceFen,
  productId: given.productId,
  packageType: PACKAGE_TYPES.creditVerification,
  name: given.name || '信用核验',
  priceLabel: priceLabelOf(given.name, given.payPriceFen),
  marketPriceLabel: given.marketPriceFen > given.payPriceFen ? `¥${yuanText(given.marketPriceFen)}` : '',
  tags: given.remark
    .split(/[、,，;；]/)
    .map(tag => tag.trim())
    .filter(Boolean),
  recommended: given.recommended || given.hot || (i === 0 && all.length > 1),
})

/** What can be bought of a type. Without anything the user is told, and when asking failed it rejects. */
export async function loadPackages<T>(
  packageType: PackageType,
  read: (row: RechargePackage, i: number, all: readonly RechargePackage[]) => T,
): Promise<T[]> {
  try {
    const { packages } = await listRechargePackages(packageType)
    const sold = packages.filter(({ payPriceFen }) => payPriceFen > 0)
    if (!sold.length) showToast('暂无可选套餐')
    return sold.map(read)
  } catch (failure) {
    toastError(failure, '加载充值套餐失败，请稍后重试')
    throw failure
  }
}
