import { numberOf, timeOf } from '@/core/answer'
import { isEnglish, translateText } from '@/i18n'

const DAY = 86_400_000

export const clampPercent = (value: unknown): number => Math.min(100, Math.max(0, numberOf(value)))
export const roundTo2 = (value: unknown): number => Math.round(numberOf(value) * 100) / 100
export const formatPercentText = (value: unknown): string => `${roundTo2(value)}%`
/** Tokens are told in units of ten thousand, in English of a thousand. */
export const tokenFigure = (tokens: unknown): number => roundTo2(Math.max(0, numberOf(tokens)) / (isEnglish() ? 1000 : 10_000))
export function formatTokenWan(tokens: unknown): string {
  const count = tokenFigure(tokens)
  return isEnglish() && count >= 1000 ? `${roundTo2(count / 1000)}M tokens` : translateText('{count} 万 token', { count })
}

/** "3/5" for the fifth of March; empty when there is no date. */
export function monthDayText(value: unknown): string {
  const moment = timeOf(value)
  const date = new Date(moment)
  return (moment && `${date.getMonth() + 1}/${date.getDate()}`) || ''
}

/** Counted up: 20 hours are one day. 0 when there is no date. */
export const daysUntil = (value: unknown): number => timeOf(value) && Math.ceil((timeOf(value) - Date.now()) / DAY)
