import { numberOf, timeOf } from '@/core/answer'
import { isEnglish, translateText } from '@/i18n'

const DAY = 86_400_000

export const clampPercent = (value: unknown): number => Math.min(100, Math.max(0, numberOf(value)))
export const roundTo2 = (value: unknown): number => Math.round(numberOf(value) * 100) / 100
export const formatPercentText = (value: unknown): string => `${roundTo2(value)}%`
/** In units of ten thousand, which the text behind it names; in English "356k" or "1.77M". */
export function tokenFigure(tokens: unknown): string {
  const count = Math.max(0, numberOf(tokens))
  if (!isEnglish()) return String(roundTo2(count / 10_000))
  if (count < 1000) return String(count)
  return count < 1e6 ? `${roundTo2(count / 1000)}k` : `${roundTo2(count / 1e6)}M`
}
export const formatTokenWan = (tokens: unknown): string => translateText('{count} 万 token', { count: tokenFigure(tokens) })

/** "3/5" for the fifth of March; empty when there is no date. */
export function monthDayText(value: unknown): string {
  const moment = timeOf(value)
  const date = new Date(moment)
  return (moment && `${date.getMonth() + 1}/${date.getDate()}`) || ''
}

/** Counted up: 20 hours are one day. 0 when there is no date. */
export const daysUntil = (value: unknown): number => timeOf(value) && Math.ceil((timeOf(value) - Date.now()) / DAY)
