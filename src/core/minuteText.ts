import { textOf, timeOf } from '@/core/answer'

const two = (part: number) => String(part).padStart(2, '0')

/** A moment of the phone's time zone as the server writes it: "2026-05-01 08:30:05". */
export function secondText(moment = Date.now()): string {
  const date = new Date(moment)
  const day = [date.getFullYear(), two(date.getMonth() + 1), two(date.getDate())].join('-')
  return `${day} ${[date.getHours(), date.getMinutes(), date.getSeconds()].map(two).join(':')}`
}

/** "2026-05-01 08:30", from whatever the server wrote; a day alone, and a text that names no time, as it came. */
export function minuteText(value: unknown): string {
  const text = textOf(value)
  const [written] = /^\d{4}-\d\d-\d\d(?:[ T]\d\d:\d\d|$)/.exec(text) ?? []
  if (written) return written.replace('T', ' ')
  const moment = timeOf(/^\d+$/.test(text) ? Number(text) : text)
  return moment ? secondText(moment).slice(0, 16) : text
}
