import { beforeEach, expect, test, vi } from 'vitest'
import { getAccountIdentityList, type AccountIdentity } from '@/api/identity'
import { getPayOrder, openMembershipAfterPay, type MembershipOpenRequest, type PayOrder } from '@/api/payments'
import { storage } from '@/platform/storage'
import { hasJustPaid, noteOrder, ownOrder } from './orders'
import { settleOrder, settlePayments } from './settle'

vi.mock('@/api/payments', () => ({ getPayOrder: vi.fn(), openMembershipAfterPay: vi.fn() }))
vi.mock('@/api/identity', async original => ({ ...(await original<object>()), getAccountIdentityList: vi.fn() }))

const membership = { orderId: 'P' } as MembershipOpenRequest
const signIn = (id: string) => {
  storage.set('authToken', 'T')
  storage.set('clientInfo', { clientAccountId: id })
}

beforeEach(() => {
  vi.clearAllMocks()
  localStorage.clear()
  signIn('1')
  noteOrder('P', { membership })
})

test('a membership is opened once, though the phone hears of the payment while the server does not know it yet', async () => {
  let answer: (order: PayOrder) => void = () => {}
  vi.mocked(getPayOrder).mockReturnValue(new Promise(resolve => (answer = resolve)))
  const runs = [settlePayments(), settleOrder('P', { isPaid: true })]
  answer({ isPaid: false, increaseMultiple: 0 })
  await Promise.all(runs)
  await settleOrder('P', { isPaid: true })
  expect(openMembershipAfterPay).toHaveBeenCalledExactlyOnceWith(membership, undefined)
})

test('a membership is opened as soon as the server has heard of its payment, too', async () => {
  vi.useFakeTimers()
  vi.mocked(openMembershipAfterPay).mockRejectedValueOnce({ code: 500 })
  const settled = settleOrder('P', { isPaid: true })
  await vi.runAllTimersAsync()
  await settled
  vi.useRealTimers()
  expect(ownOrder('P')?.membership).toBeUndefined()
})

test('what was bought counts as on its way only until the server knows of the payment', async () => {
  for (const isPaid of [false, true]) {
    vi.mocked(getPayOrder).mockResolvedValue({ isPaid, increaseMultiple: 0 })
    await settleOrder('P', { isPaid: true })
    expect(hasJustPaid()).toBe(!isPaid)
  }
})

test('a membership waits until the company is in use again that it was bought for, for however long', async () => {
  const company = { identityType: 'COMPANY', identityId: 7 } as AccountIdentity
  const use = (inUse: Partial<AccountIdentity>) =>
    vi.mocked(getAccountIdentityList).mockResolvedValue([{ ...company, ...inUse, currentSelected: 0 }])
  const long = Date.now() - 90 * 86_400_000
  noteOrder('P', { holder: company, time: long, paidAt: long })
  for (const other of [{ identityId: 8 }, { identityType: 'PERSON' as const }]) {
    use(other)
    await settlePayments()
  }
  expect(openMembershipAfterPay).not.toHaveBeenCalled()
  use({ identityId: '7' })
  await settlePayments()
  expect(openMembershipAfterPay).toHaveBeenCalledExactlyOnceWith(membership, 120_000)
})

test('a payment that is heard of after the session has ended belongs to the account that ordered', async () => {
  storage.remove('clientInfo')
  await settleOrder('P', { isPaid: true })
  signIn('2')
  await settlePayments()
  expect(openMembershipAfterPay).not.toHaveBeenCalled()
  signIn('1')
  await settlePayments()
  expect(openMembershipAfterPay).toHaveBeenCalledOnce()
  expect(ownOrder('P')?.membership).toBeUndefined()
})

test('an order is not asked about in the name of whoever has signed in since', async () => {
  vi.useFakeTimers()
  vi.mocked(openMembershipAfterPay).mockRejectedValueOnce({ code: 500 })
  void settleOrder('P', { isPaid: true })
  await vi.advanceTimersByTimeAsync(1000)
  signIn('2')
  vi.mocked(getPayOrder).mockClear()
  await vi.runAllTimersAsync()
  vi.useRealTimers()
  expect(getPayOrder).not.toHaveBeenCalled()
})
