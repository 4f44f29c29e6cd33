import { expect, test } from 'vitest'
import { isAnswered, rowsOf, timeOf } from './answer'

process.env.TZ = 'Asia/Shanghai'

test.each([
  ['2026-03-02 09:30:00', '2026-03-02T01:30:00Z'],
  ['2026/03/02 09:30:00', '2026-03-02T01:30:00Z'],
  ['2026-03-02', '2026-03-01T16:00:00Z'],
  ['2026-03-02T01:30:00Z', '2026-03-02T01:30:00Z'],
  [1772415000, '2026-03-02T01:30:00Z'],
  ['1772415000000', '2026-03-02T01:30:00Z'],
])('%s is a moment of the phone', (text, moment) => expect(timeOf(text)).toBe(Date.parse(moment)))

test.each(['soon', '', undefined, null, NaN])('%s names no moment', value => expect(timeOf(value)).toBe(0))

test.each([
  [[{ id: 1 }, null, 'x']],
  [{ code: 200, rows: [null, { id: 1 }] }],
  [{ data: { total: 1, records: [{ id: 1 }] } }],
  [{ data: null, result: { list: [{ id: 1 }] } }],
])('the records of %j are found, without what is none', answer => expect(rowsOf(answer)).toEqual([{ id: 1 }]))

test.each([null, undefined, '', { data: null }, { data: { total: 0 } }])('%j lists nothing', answer =>
  expect(rowsOf(answer)).toEqual([]),
)

test.each([
  [{ code: 500, msg: '金豆不足' }, true],
  [{ statusCode: 401, data: '' }, true],
  [{ statusCode: 504, data: { code: 504, msg: '服务器开小差了' } }, false],
  [new Error('request:fail timeout'), false],
])('whether %j is an answer: %s', (failure, expected) => expect(isAnswered(failure)).toBe(expected))
