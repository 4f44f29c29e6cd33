import { beforeEach, expect, test, vi } from 'vitest'
import { getPayOrder, openMembershipAfterPay, type MembershipOpenRequest, type PayOrder } from '@/api/payments'
import { storage } from '@/platform/storage'
import { noteOrder, ownOrder } from './orders'
import { findVerification, settleOrder, settlePayments } from './settle'

vi.mock('@/api/payments', () => ({ getPayOrder: vi.fn(), openMembershipAfterPay: vi.fn() }))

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
  expect(openMembershipAfterPay).toHaveBeenCalledExactlyOnceWith(membership)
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

test('a verification counts for the company that was paid for last, not for one whose order was left unpaid', async () => {
  vi.mocked(getPayOrder).mockImplementation(async id => ({ isPaid: id === 'A', increaseMultiple: 0 }))
  noteOrder('A', { esId: 'a' })
  noteOrder('B', { esId: 'b' })
  const companies = () => Promise.all(['a', 'b', 'c'].map(async esId => (await findVerification(esId))?.payOrderId))
  expect(await companies()).toEqual(['A', undefined, undefined])
  await settleOrder('B', { isPaid: true })
  expect(await companies()).toEqual([undefined, 'B', undefined])
})
