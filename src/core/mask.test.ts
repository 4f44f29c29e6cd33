import { expect, test } from 'vitest'
import { mask } from './mask'

test.each([
  ['林知夏', 0, 1, '**夏'],
  ['𠮷田', 0, 1, '*田'],
  ['林', 0, 1, '林'],
  ['330106199003071427', 1, 1, '3****************7'],
])('%s with %i and %i characters left is %s', (text, before, after, shown) => expect(mask(text, before, after)).toBe(shown))
