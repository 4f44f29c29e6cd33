import { beforeEach, expect, test, vi } from 'vitest'
import { getWallet } from '@/api/wallet'
import { confirm } from '@/platform/feedback'
import { TransportError } from '@/platform/http'
import { openPage, setPageRoutes } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { payWithBeans, UNSURE_PAYMENT } from './payWithBeans'

vi.mock('@/api/wallet')
vi.mock('@/platform/feedback', async original => ({ ...(await original<object>()), confirm: vi.fn(async () => false) }))
setPageRoutes([{ path: 'home' }])

const lost = new TransportError('request:fail answer lost')
const refused = { code: 500 }
const offerBeans = vi.fn()
const send = vi.fn(async (): Promise<unknown> => 'done')
const buy = (price = 200) => payWithBeans({ goods: 'quota', price, offerBeans, send })
const hold = (balance: number) => vi.mocked(getWallet).mockResolvedValue({ balance })
const asked = () => vi.mocked(confirm).mock.calls.map(([{ title }]) => title)

beforeEach(() => {
  vi.useFakeTimers()
  vi.clearAllMocks()
  localStorage.clear()
  storage.set('clientInfo', { clientAccountId: '1' })
  hold(500)
})

test.each([
  ['the beans are gone: it is done', lost, 300, {}, []],
  ['the beans are there: the server may be at it', lost, 500, UNSURE_PAYMENT, ['上次的结果没有收到']],
  ['some are gone: the user looks first', lost, 400, UNSURE_PAYMENT, ['上次的结果没有收到']],
  ['the server has refused', refused, 300, refused, []],
])('without a good answer, %s', async (_, failure, balance, outcome, questions) => {
  send.mockImplementationOnce(async () => {
    hold(balance)
    throw failure
  })
  const paid = buy().catch(error => error)
  await vi.advanceTimersByTimeAsync(6000)
  expect(await paid).toEqual(outcome)
  await buy()
  expect(asked()).toEqual(questions)
})

test('what may be paid for is not paid for again unasked: not while the server is at it, nor when the app was closed over it', async () => {
  let answer = (_word: string) => {}
  send.mockReturnValueOnce(new Promise(resolve => (answer = resolve)))
  const paid = buy()
  await vi.advanceTimersByTimeAsync(0)
  expect(await buy()).toBeUndefined()
  answer('done')
  expect(await paid).toEqual({ answer: 'done' })
  expect(await buy()).toBeUndefined()
  expect(asked()).toEqual(['上次的结果没有收到', '上次的支付已成功'])
  expect(send).toHaveBeenCalledOnce()
  expect(await buy()).toEqual({ answer: 'done' })
})

test('what the server makes after its answer is not sold again unasked, however often the user declines', async () => {
  const order = (goods: string) => payWithBeans({ goods, comesLater: true, price: 200, offerBeans, send })
  await order('report')
  hold(0)
  await vi.advanceTimersByTimeAsync(60_000)
  for (let i = 0; i < 2; i++) expect(await order('report')).toBeUndefined()
  expect(asked()).toEqual(['上次的支付已成功', '上次的支付已成功'])
  expect([send.mock.calls.length, offerBeans.mock.calls.length]).toEqual([1, 0])
  hold(500)
  await order('another report')
  expect(send).toHaveBeenCalledTimes(2)
})

test('nothing is paid for that the phone cannot note', async () => {
  vi.spyOn(storage, 'set').mockReturnValueOnce(false)
  await expect(buy()).rejects.toMatchObject({ message: expect.stringContaining('存储空间不足') })
  expect(send).not.toHaveBeenCalled()
})

test('the wallet of whoever has signed in since tells nothing of a payment', async () => {
  send.mockImplementationOnce(async () => {
    storage.set('clientInfo', { clientAccountId: '2' })
    hold(0)
    throw lost
  })
  const paid = buy().catch(error => error)
  await vi.advanceTimersByTimeAsync(6000)
  expect(await paid).toBe(UNSURE_PAYMENT)
})

test('all of one’s beans can be spent', async () => {
  expect(await buy(500)).toEqual({ answer: 'done' })
  expect(offerBeans).not.toHaveBeenCalled()
})

test('who has too little is offered beans, and who changes their mind or leaves the page pays nothing', async () => {
  expect(await buy(501)).toBeUndefined()
  expect(offerBeans).toHaveBeenCalledWith(500)
  expect(await payWithBeans({ price: 500, offerBeans, isWanted: async () => false, send })).toBeUndefined()
  const paid = buy()
  openPage('home')
  expect(await paid).toBeUndefined()
  expect(send).not.toHaveBeenCalled()
})
