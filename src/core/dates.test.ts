import { afterEach, expect, test, vi } from 'vitest'
import { setLocale } from '@/i18n'
import { formatDateParts } from '@/i18n/dates'
import { datePartsOf, endOfDay, localDay, localTime, minuteText, shortDate } from './dates'

process.env.TZ = 'Asia/Shanghai'
afterEach(() => setLocale('zh-CN'))

test.each([
  [{ year: 2024, month: 3, day: 5 }, '2024年3月5日', 'Mar 5, 2024'],
  [{ month: 3, day: 5, hour: '09', minute: '05' }, '3月5日 09:05', 'Mar 5 09:05'],
  [{ year: '2024', month: '03', day: '05', hour: 9, minute: 5, second: '07' }, '2024年03月05日 9:5:07', 'Mar 5, 2024 9:5'],
  [{ month: 13, day: 5, hour: '09' }, '13月5日', '13 5'],
])('%j reads as a date in each language', async (parts, chinese, english) => {
  expect(formatDateParts(parts, { gap: ' ' })).toBe(chinese)
  await setLocale('en-US')
  expect(formatDateParts(parts, { gap: ' ' })).toBe(english)
})

test('a moment is told in local time', () => {
  const moment = new Date(2026, 2, 5, 14, 3, 9).getTime()
  expect(formatDateParts({ ...datePartsOf(moment), year: '' })).toBe('3月5日14:03:09')
})

test.each([
  ['2026-05-01 08:30:05', '2026-05-01 08:30', '5月1日 08:30'],
  ['2026-05-01T08:30', '2026-05-01 08:30', '5月1日 08:30'],
  ['2026-05-01', '2026-05-01', '5月1日'],
  ['2026/5/1 8:30', '2026-05-01 08:30', '5月1日 08:30'],
  [1777595405, '2026-05-01 08:30', '5月1日 08:30'],
  ['1777595405000', '2026-05-01 08:30', '5月1日 08:30'],
  // Moments in other time zones.
  ['2026-01-01T00:30:00.000Z', '2026-01-01 08:30', '1月1日 08:30'],
  ['2025-12-31T20:30:00-0400', '2026-01-01 08:30', '1月1日 08:30'],
  ['待定', '待定', '待定'],
  [undefined, '', ''],
])('the server’s %j reads %j, in short %j', (written, minute, short) => {
  expect([minuteText(written), shortDate(written, { withTime: true })]).toEqual([minute, short])
})

test.each([
  ['2026-01-15T16:00:00.000+00:00', '2026-01-16 00:00:00', '2026-01-16'],
  [1768492800000, '2026-01-16 00:00:00', '2026-01-16'],
  ['2026-01-16T09:30', '2026-01-16 09:30:00', '2026-01-16'],
  // Somebody's birthday.
  [-315648000000, '1960-01-01 00:00:00', '1960-01-01'],
  ['2026-01-16', '2026-01-16', '2026-01-16'],
  // A month, a time from one moment to another, and words.
  ...['2026-05', '2026-01-16 09:00:00~2026-01-18 18:00:00', '第2轮: 3', ''].map((text): [string, string, string] => [
    text,
    text,
    text,
  ]),
])('the server’s %j is the moment %j of the day %j', (written, moment, day) => {
  expect([localTime(written), localDay(written)]).toEqual([moment, day])
})

test.each([
  ['Asia/Shanghai', '2026-03-05T15:00:00Z', '2026-03-05', '2026-03-05'],
  // In China the next day has begun.
  ['America/New_York', '2026-03-05T17:00:00Z', '2026-03-05', '2026-03-06'],
  ['America/New_York', '2026-03-05T17:00:00Z', '2026-03-04', '2026-03-04'],
  ['Pacific/Auckland', '2026-03-05T12:00:00Z', '2026-03-06', '2026-03-06'],
])('in %s at %s, what happens on %s is listed until the end of %s', (zone, now, day, last) => {
  process.env.TZ = zone
  vi.useFakeTimers({ now: new Date(now) })
  expect(endOfDay(day)).toBe(`${last} 23:59:59`)
  vi.useRealTimers()
  process.env.TZ = 'Asia/Shanghai'
})
