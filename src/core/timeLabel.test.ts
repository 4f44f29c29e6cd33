import { afterEach, expect, test } from 'vitest'
import { setLocale } from '@/i18n'
import { timeLabel } from './timeLabel'

const at = (text: string) => new Date(text).getTime()
const NOW = at('2026-03-11T00:30:00') // a Wednesday

afterEach(() => setLocale('zh-CN'))

test.each([
  ['talk', '2026-03-11T00:29:30', '刚刚', 'Just now'],
  ['talk', '2026-03-11T00:31:00', '刚刚', 'Just now'],
  // Before midnight, but less than an hour ago.
  ['talk', '2026-03-10T23:50:00', '40分钟前', '40 min ago'],
  ['talk', '2026-03-10T22:30:00', '昨天', 'Yesterday'],
  ['talk', '2026-03-08T10:00:00', '周日', 'Sun'],
  ['talk', '2026-03-04T10:00:00', '3月4日', 'Mar 4'],
  ['talk', '2025-12-31T10:00:00', '2025年12月31日', 'Dec 31, 2025'],
  ['age', '2026-03-10T23:30:00', '1小时前', '1 h ago'],
  ['age', '2026-02-09T00:30:00', '30天前', '30 d ago'],
  ['recent', '2026-03-05T00:30:00', '6天前', '6 d ago'],
  ['recent', '2026-03-04T00:30:00', '3月4日', 'Mar 4'],
  ['separator', '2026-03-11T00:05:00', '周三 00:05', 'Wed 00:05'],
  ['separator', '2026-03-05T09:05:00', '周四 09:05', 'Thu 09:05'],
  ['separator', '2026-03-04T09:05:00', '3月4日 09:05', 'Mar 4 09:05'],
  ['separator', '2025-12-16T08:57:00', '2025年12月16日 08:57', 'Dec 16, 2025 08:57'],
] as const)('%s: %s reads %s', async (style, moment, chinese, english) => {
  expect(timeLabel(at(moment), style, NOW)).toBe(chinese)
  await setLocale('en-US')
  expect(timeLabel(at(moment), style, NOW)).toBe(english)
})

test('no moment has no label', () => expect(timeLabel(0, 'talk')).toBe(''))
