import { beforeEach, expect, test, vi } from 'vitest'
import { storage } from '@/platform/storage'
import { orderPackage } from './orderPackage'
import { noteOrder, type Order } from './orders'

vi.mock('@/api/payments', () => ({ getPayOrder: async () => ({ isPaid: false }) }))
vi.mock('@/api/wallet', async original => ({
  ...(await original<object>()),
  createRechargeOrder: async () => ({ payOrderId: 'new', productId: '' }),
}))

beforeEach(() => storage.remove('paymentClaims'))

const NOW = Date.now()
const HOUR = 3_600_000
const PAID = '已支付成功'

test.each<[string, Partial<Order>, string]>([
  ['unpaid', {}, 'old'],
  ['refused', { isRefused: true }, 'new'],
  ['out of time', { time: NOW - 2 * HOUR }, 'new'],
  ['out of time, though Apple has the money for it', { time: NOW - 2 * HOUR, transaction: {} }, 'old'],
  ['paid and celebrated', { paidAt: NOW }, 'new'],
  ['paid, which is news', { paidAt: NOW, isNews: true }, PAID],
  ['paid long ago', { paidAt: NOW - 2 * HOUR, isNews: true }, 'new'],
])('after an order that is %s', async (_, known, expected) => {
  noteOrder('old', { packageId: '41', payPriceFen: 68800, ...known })
  const answer = await orderPackage({ packageId: '41', payPriceFen: 68800 }, {}).then(
    ({ payOrderId }) => payOrderId,
    ({ message }) => message,
  )
  expect(answer).toContain(expected)
})
