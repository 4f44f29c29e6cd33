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

/** What the server wrote with a time zone, in that of the phone; any other text as it came. */
function localText(value: unknown): string {
  const text = textOf(value)
  const moment = /\d(?:Z|[+-]\d\d:?\d\d)$/.test(text) ? timeOf(text) : 0
  return moment ? secondText(moment) : text
}

/** "2026-05-01 08:30", from whatever the server wrote; a day alone, and a text that names no time, as it came. */
export function minuteText(value: unknown): string {
  const text = localText(value)
  const [written] = /^\d{4}-\d\d-\d\d(?:[ T]\d\d:\d\d|$)/.exec(text) ?? []
  if (written) return written.replace('T', ' ')
  const moment = timeOf(/^\d+$/.test(text) ? Number(text) : text)
  return moment ? secondText(moment).slice(0, 16) : text
}

/** "3月5日" of a moment that the server wrote, on demand with its year, or its hour and minute; what names no day as it came. */
export function shortDate(moment: unknown, { withTime = false, withYear = false } = {}): string {
  const text = localText(moment)
  const [, year, month, day, hour, minute] = /^(\d{4})-(\d\d?)-(\d\d?)(?:[ T](\d\d):(\d\d))?/.exec(text) ?? []
  if (!month) return text
  const time = withTime && { hour, minute }
  return formatDateParts({ ...(withYear && { year }), month: Number(month), day: Number(day), ...time }, { gap: ' ' })
}
