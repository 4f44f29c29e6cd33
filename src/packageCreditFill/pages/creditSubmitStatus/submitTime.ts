import { twoDigits } from '@/core/dates'
import { formatDateParts } from '@/i18n/dates'

/** "2025-3-7 9:05" as the current language writes it; a text that begins with no date stays as it is. */
export function formatSubmitTime(text: string): string {
  const match = /^(\d{4})-(\d\d?)-(\d\d?)(?:\s+(\d\d?):(\d\d?)(?::(\d\d?))?)?/.exec(text.trim())
  if (!match) return text.trim()
  const [, year, month, day, hour, minute, second = hour && '0'] = match
  const two = (part?: string) => part && twoDigits(Number(part))
  const time = { hour: two(hour), minute: two(minute), second: two(second) }
  return formatDateParts({ year, month: two(month), day: two(day), ...time }, { gap: ' ' })
}
