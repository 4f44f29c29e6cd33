import { beforeEach, expect, test, vi } from 'vitest'
import type { MembershipOpenRequest } from '@/api/payments'
import { storage } from '@/platform/storage'
import { orderPackage } from './orderPackage'
import { noteOrder, ownOrder, type Order } from './orders'
import { settleOrder } from './settle'

vi.mock('@/api/payments', () => ({
  getPayOrder: async () => ({ isPaid: false }),
  openMembershipAfterPay: () => Promise.reject({ code: 500 }),
}))
vi.mock('@/api/wallet', async original => ({
  ...(await original<object>()),
  createRechargeOrder: async () => ({ payOrderId: 'new', productId: '' }),
}))

beforeEach(() => storage.remove('kept:paymentClaims'))

const { signal } = new AbortController()
const NOW = Date.now()
const HOUR = 3_600_000
const membership = {} as MembershipOpenRequest
const PAID = '已支付成功'

test.each<[string, Partial<Order>, string]>([
  ['unpaid', {}, 'old'],
  ['unpaid, for another sum', { payPriceFen: 98000 }, 'new'],
  ['refused', { isRefused: true }, 'new'],
  ['out of time', { time: NOW - 2 * HOUR }, 'new'],
  ['out of time, though Apple has the money for it', { time: NOW - 2 * HOUR, transaction: {} }, 'old'],
  ['paid and celebrated', { paidAt: NOW }, 'new'],
  ['paid, which is news', { paidAt: NOW, isNews: true }, PAID],
  ['paid, while its membership is on the way', { paidAt: NOW, membership }, PAID],
  ['paid long ago', { paidAt: NOW - 2 * HOUR, isNews: true }, 'new'],
  ['unpaid, for the same company', { holder: { identityType: 'COMPANY', identityId: '7' } }, 'old'],
  ['unpaid, for another company', { holder: { identityType: 'COMPANY', identityId: 8 } }, 'new'],
  ['paid, for the verification of another company', { esId: 'b', paidAt: NOW, isNews: true }, 'new'],
  ['paid and celebrated, for the verification of the same company', { esId: 'a', paidAt: NOW }, PAID],
])('after an order that is %s', async (_, known, expected) => {
  noteOrder('old', { packageId: '41', payPriceFen: 68800, ...known })
  const holder = { identityType: 'COMPANY', identityId: 7 }
  const esId = known.esId && 'a'
  const answer = await orderPackage({ packageId: '41', payPriceFen: 68800, holder, esId }, {}, signal).then(
    ({ payOrderId }) => payOrderId,
    ({ message }) => message,
  )
  expect(answer).toContain(expected)
})

test('a membership that the server never opens keeps nobody from buying it again later', async () => {
  const paidAt = NOW - 0.9 * HOUR
  noteOrder('old', { packageId: '41', payPriceFen: 68800, paidAt, membership })
  await expect(orderPackage({ packageId: '41', payPriceFen: 68800 }, {}, signal)).rejects.toMatchObject({
    message: expect.any(String),
  })
  expect(ownOrder('old')?.paidAt).toBe(paidAt)
})

test('who has stopped waiting before the word that an order is paid hears it at the next try', async () => {
  vi.useFakeTimers()
  noteOrder('old', { packageId: '41', payPriceFen: 68800, paidAt: Date.now(), isNews: true })
  const order = async (stopped: AbortSignal) => {
    const problem = await orderPackage({ packageId: '41', payPriceFen: 68800 }, {}, stopped).catch(({ message }) => message)
    await vi.advanceTimersByTimeAsync(2000)
    return problem
  }
  expect(await order(AbortSignal.abort())).toContain(PAID)
  expect(await order(signal)).toContain(PAID)
  // The payment service tells of it only now.
  void settleOrder('old', { isPaid: true, isNews: true })
  expect(await order(signal)).toMatchObject({ payOrderId: 'new' })
  vi.useRealTimers()
})
