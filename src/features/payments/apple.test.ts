import { beforeEach, expect, test, vi } from 'vitest'
import { getPayOrder, sendAppleReceipt } from '@/api/payments'
import { packageOf } from '@/api/wallet'
import { appleTokenProductIdPrefix } from '@/core/config'
import { session } from '@/core/session'
import { isIosDevice } from '@/platform/device'
import { storage } from '@/platform/storage'
import { requestApplePurchase } from './apple'
import { formatIapError } from './iapError'
import { resolveAppleProductId } from './orderPackage'
import { noteOrder, ownOrders } from './orders'
import { settlePayments } from './settle'

vi.mock('@/api/payments')
vi.mock('@/platform/device', async original => ({ ...(await original<object>()), isIosDevice: vi.fn(() => false) }))

const signIn = (id: string) => {
  storage.set('authToken', 'T')
  storage.set('clientInfo', { clientAccountId: id })
}
beforeEach(() => localStorage.clear())

test('what Apple tells of late, while somebody else is signed in, comes to whoever has paid', async () => {
  vi.useFakeTimers()
  vi.mocked(isIosDevice).mockReturnValue(true)
  const bought = (username: string) => ({ username, productid: 'beans', transactionIdentifier: `T-${username}`, receipt: 'R' })
  const unfinishedTransactions = async () => [bought('ordered here'), bought('ordered elsewhere')]
  const channel = { id: 'appleiap', unfinishedTransactions, finishTransaction: async () => undefined }
  vi.stubGlobal('phoneShell', { payments: { channels: async () => [channel] } })
  vi.mocked(sendAppleReceipt).mockImplementation(async () => ({ code: session.accountId === 'A' ? 0 : 500 }))
  signIn('A')
  noteOrder('ordered here', { appleProductId: 'beans' })
  vi.advanceTimersByTime(30 * 3_600_000)
  for (const account of ['B', 'A', 'B']) {
    signIn(account)
    await settlePayments()
    const paid = ownOrders().flatMap(({ paidAt, payOrderId }) => (paidAt ? [payOrderId] : []))
    expect([account, paid]).toEqual([account, account === 'A' ? ['ordered here', 'ordered elsewhere'] : []])
  }
  vi.useRealTimers()
})

test('what the server knows to be paid is not bought through Apple once more', async () => {
  vi.mocked(getPayOrder).mockResolvedValue({ isPaid: true } as Awaited<ReturnType<typeof getPayOrder>>)
  const buy = vi.fn(async () => ({}))
  const channel = { id: 'appleiap', unfinishedTransactions: async () => [], requestProduct: async () => [], buy }
  vi.stubGlobal('phoneShell', { payments: { channels: async () => [channel] } })
  signIn('A')
  expect(await requestApplePurchase('beans', 'paid unheard')).toBe(true)
  expect(buy).not.toHaveBeenCalled()
})

test.each([
  [{ code: 2 }, null],
  ['Error Domain=SKErrorDomain Code= 2 "(null)"', null],
  ['Error Domain=SKErrorDomain Code=20 "x"', 'Error Domain=SKErrorDomain Code=20 "x"'],
  [new Error('payment cancelled'), null],
  [new DOMException('', 'AbortError'), null],
  [{ code: -2, message: 'Not today' }, null],
  ['User cancelled', null],
  [{ msg: 'Payment_appleiap:  商品不存在\r\nat line 3' }, '商品不存在'],
  [{ message: '长'.repeat(97) }, `${'长'.repeat(95)}…`],
  [{ statusCode: 502 }, '支付失败'],
  [undefined, '支付失败'],
])('of the failure %j the user reads %j', (failure, text) => {
  expect(formatIapError(failure, '支付失败')).toBe(text)
})

test.each([
  [{ productId: '12345', iosProductId: ' com.app.beans ' }, '', 'com.app.beans'],
  [{ payPrice: 600 }, 'com.app.ordered', 'com.app.ordered'],
  [{ payPrice: 600 }, '', `${appleTokenProductIdPrefix}6`],
  [{ payPrice: 49, productId: '.app.beans' }, '', `${appleTokenProductIdPrefix}1`],
  [{ payPrice: 600, packageType: '1001' }, '', ''],
])('the package %j, ordered as %j, is %j to the App Store', (row, productId, expected) => {
  expect(resolveAppleProductId({ productId }, packageOf(row))).toBe(expected)
})
