import { textOf, timeOf } from '@/core/answer'

const two = (part: number) => String(part).padStart(2, '0')

/** "2026-05-01 08:30", from whatever the server wrote; a day alone, and a text that names no time, as it came. */
export function minuteText(value: unknown): string {
  const text = textOf(value)
  const [written] = /^\d{4}-\d\d-\d\d(?:[ T]\d\d:\d\d|$)/.exec(text) ?? []
  if (written) return written.replace('T', ' ')
  const date = new Date(timeOf(/^\d+$/.test(text) ? Number(text) : text))
  if (!date.getTime()) return text
  return `${date.getFullYear()}-${two(date.getMonth() + 1)}-${two(date.getDate())} ${two(date.getHours())}:${two(date.getMinutes())}`
}
