import { beforeEach, expect, test, vi } from 'vitest'
import { getPayOrder, hasConsumeCondition, type MembershipOpenRequest } from '@/api/payments'
import { minuteText } from '@/core/dates'
import { storage } from '@/platform/storage'
import { findUnopened, findVerification, type Verification } from './bought'
import { noteOrder, type Order } from './orders'

vi.mock('@/api/payments', () => ({ getPayOrder: vi.fn(), hasConsumeCondition: vi.fn() }))

const NOW = Date.now()
const DAY = 86_400_000
/** The server has had time to count it. */
const PAST = NOW - DAY / 2
const time = minuteText(PAST)

beforeEach(() => {
  localStorage.clear()
  storage.set('clientInfo', { clientAccountId: '1' })
})

const [here, other] = ['恒铝', '融创'].map(company => ({ esId: company, company, time: PAST, paidAt: PAST }))
test.each<[string, isHeld: boolean, orders: Partial<Order>[], Verification]>([
  ['nowhere', false, [], { state: 'none' }],
  ['on this phone', true, [other!, here!], { state: 'held', time }],
  ['on this phone, which the server has yet to count', false, [{ ...here, paidAt: NOW }], { state: 'held', time }],
  ['on this phone, which heard nothing of the payment', true, [{ ...here, paidAt: undefined }], { state: 'held', time }],
  ['on this phone, which the server never counts', false, [here!], { state: 'unsure', time }],
  ['for what the file said before it was changed', false, [{ ...here, isCounted: true }], { state: 'none' }],
  ['for another company', true, [other!], { state: 'none', other: '融创' }],
  ['for this company, and for another one since', true, [here!, other!], { state: 'unsure', time }],
  ['on another phone', true, [], { state: 'unsure' }],
])('a verification that was bought %s', async (_, isHeld, orders, expected) => {
  vi.mocked(hasConsumeCondition).mockResolvedValue(isHeld)
  vi.mocked(getPayOrder).mockResolvedValue({ isPaid: true, increaseMultiple: 0 })
  orders.forEach((order, i) => noteOrder(String(i), order))
  expect(await findVerification('恒铝')).toEqual(expected)
  // Once the server has counted it, it says what has changed.
  vi.mocked(hasConsumeCondition).mockResolvedValue(false)
  if (isHeld && expected.state === 'held') expect(await findVerification('恒铝')).toEqual({ state: 'none' })
})

test('a membership that has yet to begin keeps nobody but its holder from another', () => {
  const holder = { identityType: 'COMPANY', identityId: 7 }
  noteOrder('1', { holder, paidAt: NOW, membership: { orderId: '1' } as MembershipOpenRequest })
  const others = [
    { ...holder, identityId: 8 },
    { ...holder, identityType: 'PERSON' },
  ]
  expect([holder, ...others].map(one => !!findUnopened(one))).toEqual([true, false, false])
})
