import { expect, test } from 'vitest'
import { amount, choice, dayText, days, named, numbered, openDays } from './facts'
import { readItem } from './itemDetail'

test.each([
  ['a.png', 'a.png,b.png,b.png', 'c.png', ['a.png'], ['b.png', 'c.png']],
  ['', 'x.png, y.png', '', ['x.png'], ['y.png']],
  ['', '', '', [], []],
])('pictures of %j, %j and %j', (thumbnailPath, imgPaths, landImgPath, banner, pictures) => {
  expect(readItem({ thumbnailPath, imgPaths, landImgPath })).toMatchObject({ banner, pictures })
})

test('counts that an answer lacks stay, and an unknown state is not "published"', () => {
  const first = readItem({ interaction: { likeCount: 3, commentCount: 2 }, status: 0 })
  expect(first).toMatchObject({ likeCount: 3, collectCount: 0, status: 0 })
  expect(readItem({}, first)).toMatchObject({ likeCount: 3, commentCount: 2, status: -1 })
})

test.each([
  [amount('', 'a'), { a: '0' }, ''],
  [amount('', 'a'), { a: 500 }, '500'],
  [amount('', 'a'), { a: '6800000.5' }, '6,800,000.5'],
  [amount('', 'a'), { a: '面议' }, '面议'],
  [choice('', 'a', ['产品']), {}, '产品'],
  [choice('', 'a', ['产品']), { a: 7 }, ''],
  [choice('', 'a', ['产品']), { a: '' }, ''],
  [choice('', 'a', ['产品'], '未知类型'), { a: 7 }, '未知类型'],
  [named('', 'a', 'b'), { a: {}, b: { name: '恒铝' } }, '恒铝'],
  [days('', 'a', 'b'), { a: '2026-03-01', b: '2026-03-31 18:00:00' }, '2026.03.01 — 2026.03.31'],
  [days('', 'a', 'b'), { a: '2026-03-01' }, ''],
  [openDays('', 'a', 'b'), { a: '2026-03-01', b: '2026-03-31' }, '2026.03.01 — 2026.03.31'],
  [openDays('', 'a', 'b'), { a: '2026-03-01', b: '' }, '2026.03.01 起'],
  [openDays('', 'a', 'b'), { a: null, b: '2026-03-31' }, '截至 2026.03.31'],
  [openDays('', 'a', 'b'), {}, ''],
  [numbered('', 'a'), { a: '[{"name":"甲"},null," 乙 ",""]' }, '1. 甲\n2. 乙'],
  [numbered('', 'a'), { a: '不是列表' }, ''],
])('fact %#', (fact, item, shown) => {
  expect(fact.value(item)).toBe(shown)
})

test('a text that is no day is shown as it came', () => {
  expect([dayText('待定'), dayText('2026-05-01 09:30:00', true), dayText('')]).toEqual(['待定', '2026.05.01 09:30', ''])
})
