import { timeOf } from '@/core/answer'
import { datePartsOf } from '@/core/dates'
import { translateText } from '@/i18n'
import { formatDateParts } from '@/i18n/dates'

interface DateGroup<Row> {
  title: string
  rows: Row[]
}

const DAY = 86_400_000
/** Periods stand in the order of their numbers, years under their own: these two before all years, and this one behind them. */
const [WEEK, MONTH, UNKNOWN] = [Infinity, 1e6, 0]

const periodOf = (time: number): number => {
  const age = Date.now() - time
  if (!time) return UNKNOWN
  return age <= 7 * DAY ? WEEK : age <= 30 * DAY ? MONTH : new Date(time).getFullYear()
}

const yearText = (year: number): string => translateText('{year}年', { year })

const TITLES = new Map([
  [WEEK, '最近7天'],
  [MONTH, '最近30天'],
  [UNKNOWN, '时间未知'],
])

/** The last weeks first, then year by year. Only `limit` rows are shown, counted from the top. */
export function groupByDate<Row extends { time: unknown }>(
  rows: readonly Row[],
  limit = Infinity,
  titleOf = yearText,
): DateGroup<Row>[] {
  const periods = new Map<number, Row[]>()
  for (const row of rows) {
    const period = periodOf(timeOf(row.time))
    periods.set(period, [...(periods.get(period) ?? []), row])
  }
  let room = limit
  return [...periods]
    .sort(([a], [b]) => b - a)
    .map(([period, all]) => {
      const rows = all.slice(0, room)
      room -= rows.length
      const title = TITLES.get(period)
      return { title: title ? translateText(title) : titleOf(period), rows }
    })
    .filter(({ rows }) => rows.length)
}

/** Day and time without the year; empty when the moment is unknown. */
export const momentText = (value: unknown): string =>
  timeOf(value) ? formatDateParts({ ...datePartsOf(timeOf(value)), year: '' }) : ''

/** The same in digits alone: "3/5 09:07:05". */
export function momentDigits(value: unknown): string {
  const { month, day, hour, minute, second } = datePartsOf(timeOf(value))
  return timeOf(value) ? `${month}/${day} ${hour}:${minute}:${second}` : ''
}
