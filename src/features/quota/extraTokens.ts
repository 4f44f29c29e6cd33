import { firstOf, textOf, type Fields } from '@/core/answer'
import { translateText } from '@/i18n'
import { daysUntil, formatPercentText, monthDayText, roundTo2 } from './numbers'

/** One purchase of extra quota, told in words. */
export interface ExtraTokenItem {
  id: string
  /** What was bought, in percent of the standard quota at that time, and of today's, which may be another. */
  purchasePercent: number
  currentSourcePercent: number
  isConverted: boolean
  /** Bought before purchases had percentages. */
  isLegacy: boolean
  purchaseLabel: string
  occupyLabel: string
  occupyValue: string
  chargeDateText: string
  expireText: string
  /** A warning, in the last week before it expires. */
  expireWarnText: string
  statusText: string
  statusType: 'normal' | 'warning'
}

export function extraTokenItem(token: Fields): ExtraTokenItem {
  const purchasePercent = roundTo2(token.purchasePercentage)
  const currentSourcePercent = roundTo2(token.currentSourcePercentage)
  const isTold = [token.purchasePercentage, token.currentSourcePercentage].every(value => firstOf(value) !== undefined)
  const isConverted = isTold && purchasePercent !== currentSourcePercent

  const days = daysUntil(token.tokenEndTime)
  const ended = days < 0 ? translateText('已过期') : days === 0 ? translateText('今日过期') : ''
  return {
    id: textOf(token.id),
    purchasePercent,
    currentSourcePercent,
    isConverted,
    isLegacy: token.legacy === true,
    purchaseLabel: translateText('购买 {percent}', { percent: formatPercentText(purchasePercent) }),
    occupyLabel: isConverted ? translateText('换算用量占比') : translateText('用量占比'),
    occupyValue: formatPercentText(currentSourcePercent),
    chargeDateText: translateText('{date} 充值', { date: monthDayText(token.tokenCreateTime) || '--' }),
    expireText: translateText('有效期至 {date}', { date: monthDayText(token.tokenEndTime) || '--' }),
    expireWarnText: ended || (days <= 7 ? translateText('{days}天后过期', { days }) : ''),
    statusText: ended || (days === 1 ? translateText('明天过期') : translateText('正常')),
    statusType: days <= 1 ? 'warning' : 'normal',
  }
}
