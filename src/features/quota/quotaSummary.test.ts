import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { animateQuotaPercent } from './animateQuotaPercent'
import { normalizeQuotaSummary } from './quotaSummary'

const NOW = new Date(2026, 4, 10, 12).getTime()
beforeEach(() => void vi.useFakeTimers({ now: NOW }))
afterEach(() => void vi.useRealTimers())

/** A moment so many hours from now, as the server writes it. */
const inHours = (hours: number) => {
  const date = new Date(NOW + hours * 3_600_000)
  return new Date(date.getTime() - date.getTimezoneOffset() * 60_000).toISOString().slice(0, 19).replace('T', ' ')
}
const summaryOf = (queryToken: object) => normalizeQuotaSummary({ data: { queryToken } })

test.each([
  [130, 100, 'var(--color-brand)'],
  [60.01, 60.01, 'var(--color-brand)'],
  [60, 60, 'var(--color-gold)'],
  ['30', 30, 'var(--color-gold)'],
  [29.999, 30, 'var(--color-gold)'],
  [-5, 0, 'var(--color-danger)'],
  [undefined, 0, 'var(--color-danger)'],
])('%s percent left are shown as %s in %s', (tokenBasePercentage, basePercent, basicColor) => {
  expect(summaryOf({ tokenBasePercentage })).toMatchObject({ basePercent, basicColor })
})

test('extra quota may be more than a whole cycle, but not its bar', () => {
  const summary = summaryOf({ tokenOtherPercentage: 250.456, tokenSrc: 0, tokenALL: 5 })
  expect(summary).toMatchObject({ otherPercent: 250.46, otherProgressWidth: 100, allPercent: 0 })
})

test('the next refill is told by the cycle, and not at all without its end', () => {
  const cycle = { tokenType: '1', tokenCreateTime: inHours(-96), tokenEndTime: inHours(60) }
  expect(summaryOf({ tokens: [cycle] })).toMatchObject({ baseNextRefreshText: '3 天后 · 每7天重置', baseCycleText: '5/6 — 5/13' })
  expect(summaryOf({ tokens: [{ tokenType: 1 }] })).toMatchObject({ baseNextRefreshText: '', baseCycleText: '' })
})

test('extra quota is listed by its end, with a word of warning in the last week', () => {
  const ends = [240, 30, 20, undefined, -30]
  const { extraTokenList } = summaryOf({
    tokens: ends.map(hours => ({ tokenType: 2, tokenEndTime: hours && inHours(hours) })),
  })
  expect(extraTokenList.map(item => [item.expireText, item.expireWarnText, item.statusText])).toEqual([
    ['有效期至 --', '今日过期', '今日过期'],
    ['有效期至 5/9', '已过期', '已过期'],
    ['有效期至 5/11', '1天后过期', '明天过期'],
    ['有效期至 5/11', '2天后过期', '正常'],
    ['有效期至 5/20', '', '正常'],
  ])
})

test('a purchase tells its part of today’s quota beside what was bought', () => {
  const [item] = summaryOf({ tokens: [{ tokenType: 2, purchasePercentage: 12.5, currentSourcePercentage: 6.25 }] }).extraTokenList
  expect(item).toMatchObject({ purchaseLabel: '购买 12.5%', occupyLabel: '换算用量占比', occupyValue: '6.25%' })
})

test('percentages are counted quickly at first, and end exactly', () => {
  const onUpdate = vi.fn()
  animateQuotaPercent({ toBase: 80, duration: 700, onUpdate })
  vi.advanceTimersByTime(352)
  expect(onUpdate.mock.lastCall![0].basePercent).toBeCloseTo(70, 0)
  vi.advanceTimersByTime(1000)
  expect(onUpdate).toHaveBeenLastCalledWith({ basePercent: 80, otherPercent: 0, done: true })
  expect(onUpdate).toHaveBeenCalledTimes(44)
})
