import { expect, test } from 'vitest'
import { isIdNumber } from './idNumber'

test.each([
  ['330106199003071427', true],
  ['33010619900307142x', true],
  ['330106900307142', false],
  ['330106199013071427', false],
  ['030106199003071427', false],
  [' 33010619900307142', false],
  ['330106170003071427', false],
])('%j is an identity number: %s', (text, valid) => expect(isIdNumber(text)).toBe(valid))
