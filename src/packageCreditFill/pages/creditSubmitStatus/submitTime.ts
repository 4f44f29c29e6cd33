import { formatDateParts } from '@/i18n/dates'

const twoDigits = (part: string) => part.padStart(2, '0')

/** "2025-3-7 9:05" as the current language writes it; a text that begins with no date stays as it is. */
export function formatSubmitTime(text: string): string {
  const match = /^(\d{4})-(\d\d?)-(\d\d?)(?:\s+(\d\d?):(\d\d?)(?::(\d\d?))?)?/.exec(text.trim())
  if (!match) return text.trim()
  const [, year, month = '', day = '', hour, minute = '', second = ''] = match
  const time = hour ? { hour: twoDigits(hour), minute: twoDigits(minute), second: twoDigits(second) } : {}
  return formatDateParts({ year, month: twoDigits(month), day: twoDigits(day), ...time }, { gap: ' ' })
}
