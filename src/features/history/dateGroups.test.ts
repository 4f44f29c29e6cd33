import { expect, test } from 'vitest'
import { groupByDate, momentDigits, momentText } from './dateGroups'

const ago = (days: number) => ({ time: Date.now() - days * 86_400_000 })
const shape = (days: number[], limit?: number) => groupByDate(days.map(ago), limit).map(({ title, rows }) => [title, rows.length])

const year = (days: number) => `${new Date(ago(days).time).getFullYear()}年`

test.each([
  [
    'the last weeks come first, then the years',
    [900, 20, 3, 400, -1, 7.1],
    undefined,
    [
      ['最近7天', 2],
      ['最近30天', 2],
      [year(400), 1],
      [year(900), 1],
    ],
  ],
  ['one group may use up the limit', [0, 1, 2, 3, 4, 5, 6, 6.5], 5, [['最近7天', 5]]],
  [
    'the rest of the limit goes to the next groups',
    [1, 2, 3, 20, 900, 900, 400, 2000],
    5,
    [
      ['最近7天', 3],
      ['最近30天', 1],
      [year(400), 1],
    ],
  ],
])('%s', (_, days, limit, groups) => {
  expect(shape(days, limit)).toEqual(groups)
})

test('a row without a time stands below the oldest and shows none', () => {
  expect(groupByDate([{ time: undefined }, { time: '2001-02-03 04:05:06' }]).map(({ title }) => title)).toEqual([
    '2001年',
    '时间未知',
  ])
  expect([undefined, '?', '2001-02-03 04:05:06'].map(momentText)).toEqual(['', '', '2月3日04:05:06'])
  expect([undefined, '?', '2001-02-03 04:05:06'].map(momentDigits)).toEqual(['', '', '2/3 04:05:06'])
})
