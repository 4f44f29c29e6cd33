import { expect, test } from 'vitest'
import { phoneDigits } from './phone'

test.each([
  ['+86 139 1234 5678', '13912345678'],
  ['0086-13912345678', '13912345678'],
  ['１３９１２３４５６７８', '13912345678'],
  ['86', '86'],
])('%j is the phone %s', (pasted, phone) => expect(phoneDigits(pasted)).toBe(phone))
