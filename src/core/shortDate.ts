import { formatDateParts } from '@/i18n/dates'
import { textOf } from './answer'

/** "3月5日" of a moment that the server wrote, with `withTime` also its hour and minute; what names no day as it came. */
export function shortDate(moment: unknown, { withTime = false } = {}): string {
  const text = textOf(moment)
  const [, month, day, hour, minute] = /^\d{4}-(\d\d?)-(\d\d?)(?:[ T](\d\d):(\d\d))?/.exec(text) ?? []
  if (!month) return text
  const time = withTime && { hour, minute }
  return formatDateParts({ month: Number(month), day: Number(day), ...time }, { gap: ' ' })
}
