import { listRechargePackages, PACKAGE_TYPES, type BankTransferInfo, type RechargePackage } from '@/api/wallet'
import { yuanText } from '@/core/money'
import { HNW_TIERS } from './hnwTiers'
import { COMPANY_LEVEL_BY_NAME, membershipLevel, PERSONAL_TIER_BY_PACKAGE_ID, type MembershipKind } from './ladder'

/** A level that can be bought for a year; prices as texts in yuan. */
export interface MembershipPackage extends Pick<
  RechargePackage,
  'packageId' | 'packageType' | 'payPriceFen' | 'productId' | 'remark' | 'fields'
> {
  levelSort: number
  levelName: string
  priceYear: string
  /** The price that is struck out, or empty. */
  hxPriceYear: string
}

const PERSONAL_CARD_IMAGES = ['/static/newcomer.png', '/static/outstanding.png', '/static/leader.png', '/static/elite_persio.png']
const LEVEL_CARD_IMAGES = ['/static/professional.png', '/static/elite.png', '/static/premium.png', '/static/supreme.png']

/** The picture of a level's card. The name is written over it. */
export function cardImageOf(kind: MembershipKind, levelSort: number): string {
  const images = { personal: PERSONAL_CARD_IMAGES, hnw: HNW_TIERS.map(tier => tier.cardImage) }[kind as string]
  return (images ?? LEVEL_CARD_IMAGES)[levelSort - 1] ?? LEVEL_CARD_IMAGES[0]!
}

const TYPES = {
  personal: PACKAGE_TYPES.personalMembership,
  hnw: PACKAGE_TYPES.personalMembership,
  company: PACKAGE_TYPES.companyMembership,
  entrepreneur: PACKAGE_TYPES.entrepreneurMembership,
} satisfies Record<MembershipKind, string>

const isOfCircle = ({ packageId }: RechargePackage): boolean => PERSONAL_TIER_BY_PACKAGE_ID[packageId]?.tab === 'hnw'

const struckOut = (marketPriceFen: number, payPriceFen: number): string =>
  marketPriceFen > payPriceFen ? yuanText(marketPriceFen) : ''

/** All levels of a kind, the lowest first, and where companies send the money for them. */
export async function loadMemberships(
  kind: MembershipKind,
): Promise<{ packages: MembershipPackage[]; bankTransfer: BankTransferInfo }> {
  const { packages, bankTransfer } = await listRechargePackages(TYPES[kind])
  const levels = packages
    .filter(row => isOfCircle(row) === (kind === 'hnw') && row.payPriceFen > 0)
    .map(row => ({ row, level: membershipLevel(kind, row.packageId, row.name) }))
    .sort((a, b) => (a.level ?? Infinity) - (b.level ?? Infinity) || 0)
  return {
    bankTransfer,
    packages: levels.map(({ row, level }, i) => {
      const levelSort = level ?? i + 1
      const { packageId, payPriceFen, marketPriceFen, productId, remark, fields, name } = row
      const ownName = ['personal', 'hnw'].includes(kind) && name
      return {
        packageId,
        packageType: TYPES[kind],
        payPriceFen,
        productId,
        remark,
        fields,
        levelSort,
        levelName: ownName || Object.keys(COMPANY_LEVEL_BY_NAME)[levelSort - 1] || '会员',
        priceYear: yuanText(payPriceFen),
        hxPriceYear: struckOut(
          kind === 'hnw' ? 100 * (HNW_TIERS[levelSort - 1]?.originalPriceYear ?? 0) : kind === 'personal' ? 0 : marketPriceFen,
          payPriceFen,
        ),
      }
    }),
  }
}
