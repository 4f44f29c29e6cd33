import { getClientInfo } from '@/core/account'
import { fieldsOf, firstOf, numberOf, rowsOf, textOf, timeOf, type Fields } from '@/core/answer'
import { translateText } from '@/i18n'
import { extraTokenItem, type ExtraTokenItem } from './extraTokens'
import { clampPercent, daysUntil, monthDayText, roundTo2 } from './numbers'

/**
 * What an account has left for the AI. The standard quota is filled up in each cycle; extra quota is bought with beans and
 * used after it. Percentages are parts of a whole standard quota, so the extra one may exceed 100.
 */
export interface QuotaSummary {
  memberName: string
  /** In tokens: the standard quota of a cycle, what is left of it, the extra quota, and both together. */
  tokenSrc: number
  tokenBase: number
  tokenOther: number
  tokenAll: number
  basePercent: number
  otherPercent: number
  allPercent: number
  /** The widths of the bars, in percent. */
  baseProgressWidth: number
  otherProgressWidth: number
  allProgressWidth: number
  /** Tells how much of the standard quota is left. */
  basicColor: string

  /** The length of a cycle in days; 0 when the server does not say. */
  baseTokenTimeNum: number
  baseRefreshDaysLeft: number
  /** Empty when the server does not say, as the next two. */
  baseCycleText: string
  baseRefreshDate: string
  baseNextRefreshText: string

  /** Whatever ends first comes first. */
  extraTokenList: ExtraTokenItem[]
  /** In hundredths of a bean. */
  walletBalance: number
  /** Tokens for one bean, and for how many days. */
  otherTokenNum: number
  otherTokenTimeNum: number
  percentageCalculable: boolean
  /** The server's word about a recharge. */
  quotaNotice: Fields
}

export const quotaColor = (percent: unknown): string => {
  const left = numberOf(percent)
  return left > 60 ? 'var(--color-brand)' : left < 30 ? 'var(--color-danger)' : 'var(--color-gold)'
}

function percentsOf(base: unknown, other: unknown) {
  const basePercent = roundTo2(clampPercent(base))
  const otherPercent = roundTo2(other)
  return {
    basePercent,
    otherPercent,
    baseProgressWidth: basePercent,
    otherProgressWidth: clampPercent(otherPercent),
    basicColor: quotaColor(basePercent),
  }
}

/** The same quota with other percentages, for a bar on its way from one to the next. */
export const withQuotaPercent = (summary: QuotaSummary, base: number, other: number): QuotaSummary => ({
  ...summary,
  ...percentsOf(base, other),
})

/** Reads the quota of a client-information answer; what that lacks is 0 or empty. */
export function normalizeQuotaSummary(answer?: unknown): QuotaSummary {
  const top = fieldsOf(answer)
  const data = fieldsOf(top.data)
  const quota = fieldsOf(top.queryToken ?? data.queryToken)
  const packageInfo = fieldsOf(quota.packageInfo)
  const tokens = rowsOf(quota.tokens)
  const cycle = tokens.find(({ tokenType }) => Number(tokenType) === 1) ?? {}

  const tokenSrc = numberOf(quota.tokenSrc)
  const tokenAll = numberOf(quota.tokenALL ?? quota.tokenAll)
  const allPercent = tokenSrc > 0 ? Math.round((tokenAll / tokenSrc) * 100) : 0
  const baseTokenTimeNum = numberOf(cycle.tokenTimeNum) || numberOf(packageInfo.baseTokenTimeNum)
  const [start, end] = [monthDayText(cycle.tokenCreateTime), monthDayText(cycle.tokenEndTime)]
  const baseRefreshDaysLeft = Math.max(0, daysUntil(cycle.tokenEndTime))

  return {
    ...percentsOf(quota.tokenBasePercentage, quota.tokenOtherPercentage),
    memberName: textOf(fieldsOf(quota.memberUser).memberName),
    tokenSrc,
    tokenBase: numberOf(quota.tokenBase),
    tokenOther: numberOf(quota.tokenother ?? quota.tokenOther),
    tokenAll,
    allPercent,
    allProgressWidth: clampPercent(allPercent),
    baseTokenTimeNum,
    baseRefreshDaysLeft,
    baseCycleText: start && end ? `${start} — ${end}` : '',
    baseRefreshDate: end,
    baseNextRefreshText: end
      ? translateText('{days} 天后 · 每{cycle}天重置', { days: baseRefreshDaysLeft, cycle: baseTokenTimeNum || 7 })
      : '',
    extraTokenList: tokens
      .filter(({ tokenType }) => Number(tokenType) === 2)
      .sort((a, b) => timeOf(a.tokenEndTime) - timeOf(b.tokenEndTime))
      .map(extraTokenItem),
    walletBalance: numberOf(fieldsOf(quota.wallet).balance),
    otherTokenNum: numberOf(packageInfo.otherTokenNum),
    otherTokenTimeNum: numberOf(packageInfo.otherTokenTimeNum),
    percentageCalculable: quota.percentageCalculable !== false,
    quotaNotice: fieldsOf(firstOf(top.quotaNotice, data.quotaNotice, quota.quotaNotice)),
  }
}

/** Rejects when the server does not tell the quota. */
export async function fetchQuotaSummary(): Promise<QuotaSummary> {
  const answer = fieldsOf(await getClientInfo())
  if (!firstOf(answer.queryToken, fieldsOf(answer.data).queryToken)) throw answer
  return normalizeQuotaSummary(answer)
}
