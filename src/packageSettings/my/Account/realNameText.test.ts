import { expect, test } from 'vitest'
import { maskIdNumber, maskName } from './realNameText'

test.each([
  ['林知夏', '**夏'],
  ['𠮷田', '*田'],
  ['林', '林'],
])('%s is shown as %s', (name, shown) => expect(maskName(name)).toBe(shown))

test('a number keeps its first and last character', () => expect(maskIdNumber('330106199003071427')).toBe('3****************7'))
