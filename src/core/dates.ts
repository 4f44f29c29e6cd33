import { formatDateParts } from '@/i18n/dates'
import { textOf, timeOf } from './answer'

/** A whole number with at least two digits. */
export const twoDigits = (number: number): string => String(Math.floor(number)).padStart(2, '0')

/** A moment's parts in the phone's time zone: the time with two digits each, the date without. */
export function datePartsOf(moment: number) {
  const date = new Date(moment)
  return {
    year: date.getFullYear(),
    month: date.getMonth() + 1,
    day: date.getDate(),
    hour: twoDigits(date.getHours()),
    minute: twoDigits(date.getMinutes()),
    second: twoDigits(date.getSeconds()),
  }
}

/** A moment of the phone's time zone as the server writes it: "2026-05-01 08:30:05". */
export function secondText(moment = Date.now()): string {
  const { year, month, day, hour, minute, second } = datePartsOf(moment)
  return `${year}-${twoDigits(month)}-${twoDigits(day)} ${hour}:${minute}:${second}`
}

/** "2026-05-01"; today without a moment. */
export const dayText = (moment?: number): string => secondText(moment).slice(0, 10)

/** Until when the server is asked for what a day holds. It counts by the days of China: what happens today may bear tomorrow's date. */
export function endOfDay(day: string): string {
  const inChina = new Date(Date.now() + 8 * 3_600_000).toISOString().slice(0, 10)
  return `${day === dayText() && inChina > day ? inChina : day} 23:59:59`
}

const DAY = /^\d{4}[-/]\d\d?[-/]\d\d?$/
const MOMENT = /^-?\d{10,13}$|^\d{4}[-/]\d\d?[-/]\d\d?[ T]\d\d?:\d\d[\d:.]*(?:Z|[+-]\d\d:?\d\d)?$/

/**
 * A moment as records hold it, from the first value that says something, however the server has written it: "2026-05-01 08:30:05" in
 * the phone's time zone, a day alone as "2026-05-01". What names neither stays as it came.
 */
export function localTime(...values: unknown[]): string {
  const text = textOf(...values)
  const length = DAY.test(text) ? 10 : MOMENT.test(text) ? 19 : 0
  const moment = length && timeOf(text)
  return moment ? secondText(moment).slice(0, length) : text
}

/** The same to the minute: "2026-05-01 08:30". */
export const minuteText = (moment: unknown): string => localTime(moment).replace(/^(\S+ \d\d:\d\d):\d\d$/, '$1')

/** The day of it: "2026-05-01". */
export const localDay = (...values: unknown[]): string => localTime(...values).replace(/^(\S+) \d\d:\d\d:\d\d$/, '$1')

/** "3月5日" of a moment that the server wrote, on demand with its year, or its hour and minute; what names no day as it came. */
export function shortDate(moment: unknown, { withTime = false, withYear = false } = {}): string {
  const text = localTime(moment)
  const [, year, month, day, hour, minute] = /^(\d{4})-(\d\d?)-(\d\d?)(?:[ T](\d\d):(\d\d))?/.exec(text) ?? []
  if (!month) return text
  const time = withTime && { hour, minute }
  return formatDateParts({ ...(withYear && { year }), month: Number(month), day: Number(day), ...time }, { gap: ' ' })
}
