import { expect, test } from 'vitest'
import { isIdNumber, maskIdNumber, maskName } from './realNameText'

test.each([
  ['330106199003071427', true],
  ['33010619900307142x', true],
  ['330106900307142', false],
  ['330106199013071427', false],
  ['030106199003071427', false],
  [' 33010619900307142', false],
  ['330106170003071427', false],
])('%j is an identity number: %s', (text, valid) => expect(isIdNumber(text)).toBe(valid))

test.each([
  ['林知夏', '**夏'],
  ['𠮷田', '*田'],
  ['林', '林'],
])('%s is shown as %s', (name, shown) => expect(maskName(name)).toBe(shown))

test('a number keeps its first and last character', () => expect(maskIdNumber('330106199003071427')).toBe('3****************7'))
