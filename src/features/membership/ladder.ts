import { textOf } from '@/core/answer'
import { pageUrl } from '@/platform/pages'

/** Each kind is a ladder of levels, counted from 1. Companies have theirs alone; people choose among the others by tab. */
export type MembershipKind = MembershipTab | 'company'
export type MembershipTab = 'personal' | 'hnw' | 'entrepreneur'

export const COMPANY_LEVEL_BY_PACKAGE_ID: Readonly<Record<string, number>> = { 53: 1, 54: 2, 55: 3, 56: 4 }

/** "hnw" is the circle of high net worth, above all personal levels. */
export const PERSONAL_TIER_BY_PACKAGE_ID: Readonly<Record<string, { tab: 'personal' | 'hnw'; level: number }>> = {
  39: { tab: 'personal', level: 1 },
  41: { tab: 'personal', level: 2 },
  43: { tab: 'personal', level: 3 },
  44: { tab: 'personal', level: 4 },
  65: { tab: 'hnw', level: 1 },
  66: { tab: 'hnw', level: 2 },
  67: { tab: 'hnw', level: 3 },
}

type Names = Readonly<Record<string, number>>

/** The first name that a text holds counts. Entrepreneurs' levels are named as companies' are. */
export const COMPANY_LEVEL_BY_NAME: Names = { 专业版: 1, 旗舰版: 2, 尊享版: 3, 至尊版: 4 }
export const PERSONAL_LEVEL_BY_NAME: Names = { 达人: 1, 新锐: 2, 精英: 3, 领军: 4, 卓越: 4 }
export const HNW_LEVEL_BY_NAME: Names = { 领航: 1, 杰出: 2, 掌舵: 3 }

export const levelFromName = (name: string, names: Names): number | undefined =>
  Object.entries(names).find(([key]) => name.includes(key))?.[1]

const idsOf = (tab: 'personal' | 'hnw'): Names =>
  Object.fromEntries(
    Object.entries(PERSONAL_TIER_BY_PACKAGE_ID)
      .filter(([, tier]) => tier.tab === tab)
      .map(([id, { level }]) => [id, level]),
  )

/** How the levels of each kind of membership are known. */
const LADDERS: Readonly<Record<MembershipKind, { ids: Names; names: Names }>> = {
  personal: { ids: idsOf('personal'), names: PERSONAL_LEVEL_BY_NAME },
  hnw: { ids: idsOf('hnw'), names: HNW_LEVEL_BY_NAME },
  company: { ids: COMPANY_LEVEL_BY_PACKAGE_ID, names: COMPANY_LEVEL_BY_NAME },
  entrepreneur: { ids: {}, names: COMPANY_LEVEL_BY_NAME },
}

export const membershipLevel = (kind: MembershipKind, packageId: string, name: string): number | undefined =>
  LADDERS[kind].ids[packageId] ?? levelFromName(name, LADDERS[kind].names)

/** What the server says of a membership; `memberTime` is when it ends, and empty where none is held. */
export type MemberRecord = Partial<Record<'packageId' | 'memberName' | 'memberTime' | 'level', string>>

export interface ActiveMembership {
  levelSort: number
  memberName: string
  memberTime: string
  packageId: string
}

const activeOn =
  (kind: MembershipKind) =>
  ({ packageId = '', memberName = '', memberTime }: MemberRecord): ActiveMembership | undefined => {
    const levelSort = membershipLevel(kind, packageId, memberName)
    return memberTime && levelSort ? { levelSort, memberName, memberTime, packageId } : undefined
  }

export const activePersonalMembership = activeOn('personal')
export const activeHnwMembership = activeOn('hnw')
export const activeCompanyMembership = activeOn('company')

export type HeldMemberships = Partial<Record<MembershipKind, ActiveMembership>>

/** What somebody holds, of the kinds that are open to them. */
export const heldMemberships = (record: MemberRecord, isCompany: boolean): HeldMemberships =>
  isCompany
    ? { company: activeCompanyMembership(record) }
    : { personal: activePersonalMembership(record), hnw: activeHnwMembership(record) }

const PERSONAL_LEVELS = 4

/** The place on the one ladder that people climb; 0 below it. */
export const membershipLadderRank = (tab: 'personal' | 'hnw', level = 0): number =>
  !(level > 0) ? 0 : tab === 'hnw' ? PERSONAL_LEVELS + level : level

/** The same level may be bought again, a lower one never. */
export function canOpenMembershipLevel(target: { tab: 'personal' | 'hnw'; level: number }, held: HeldMemberships): boolean {
  const rank = membershipLadderRank(target.tab, target.level)
  const [personal, hnw] = [held.personal, held.hnw].map(membership => membership?.levelSort)
  return rank > 0 && rank >= Math.max(membershipLadderRank('personal', personal), membershipLadderRank('hnw', hnw))
}

export const canOpenCompanyLevel = (level: number, held?: ActiveMembership): boolean =>
  level > 0 && level >= (held?.levelSort ?? 0)

/** Why a level cannot be bought; undefined when it can. */
export function refusalOf(kind: MembershipKind, level: number, held: HeldMemberships): string | undefined {
  if (kind === 'entrepreneur') return undefined
  if (kind === 'company' ? canOpenCompanyLevel(level, held.company) : canOpenMembershipLevel({ tab: kind, level }, held))
    return undefined
  return kind === 'personal' && held.hnw ? '已开通高净值圈层，无法再开通个人会员' : '不可开通低于当前的会员等级'
}

/** What to offer next to whoever needs more than they have. */
export function nextMembershipRung(record: MemberRecord & { identityType?: string }): {
  level: number
  tab?: MembershipTab
} {
  if (record.identityType === 'COMPANY') return { level: Math.min((activeCompanyMembership(record)?.levelSort ?? 0) + 1, 4) }
  const hnw = activeHnwMembership(record)
  if (hnw) return { level: Math.min(hnw.levelSort + 1, 3), tab: 'hnw' }
  const level = activePersonalMembership(record)?.levelSort ?? 0
  return level < PERSONAL_LEVELS ? { level: level + 1, tab: 'personal' } : { level: 1, tab: 'hnw' }
}

export const MEMBERSHIP_PAGE = '/packageSettings/pages/membershipUpgrade/membershipUpgrade'

/** Where the membership of a record is shown among the others. */
export function membershipUpgradeUrl(record: MemberRecord, identityType?: string): string {
  const { packageId = '', memberName, level } = record
  const named = (names: Names) =>
    [memberName, level].map(name => levelFromName(textOf(name), names)).find(found => found !== undefined)
  if (identityType === 'COMPANY')
    return pageUrl(MEMBERSHIP_PAGE, { level: COMPANY_LEVEL_BY_PACKAGE_ID[packageId] ?? named(COMPANY_LEVEL_BY_NAME) })

  const tier = PERSONAL_TIER_BY_PACKAGE_ID[packageId]
  const hnw = tier?.tab === 'hnw' ? tier.level : tier ? undefined : named(HNW_LEVEL_BY_NAME)
  return pageUrl(MEMBERSHIP_PAGE, {
    level: hnw ?? tier?.level ?? named(PERSONAL_LEVEL_BY_NAME) ?? named(COMPANY_LEVEL_BY_NAME),
    tab: hnw ? 'hnw' : 'personal',
  })
}
