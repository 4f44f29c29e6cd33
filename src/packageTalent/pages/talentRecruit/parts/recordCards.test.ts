import { expect, test } from 'vitest'
import { ageOf } from './recordCards'

test.each([
  ['1990-03-07', 36],
  ['1990-03-08', 35],
  ['1990-12-01 00:00:00', 35],
  ['春天', undefined],
  ['', undefined],
])('whoever was born on "%s" is %s on 7 March 2026', (birthday, age) => expect(ageOf(birthday, new Date(2026, 2, 7))).toBe(age))
