import { beforeEach, expect, test, vi } from 'vitest'
import { getWallet } from '@/api/wallet'
import { TransportError } from '@/platform/http'
import { openPage, setPageRoutes } from '@/platform/pages'
import { payWithBeans } from './payWithBeans'

vi.mock('@/api/wallet')
vi.mock('@/platform/pause', () => ({ pause: async () => {} }))

const lost = new TransportError('request:fail answer lost')
const offerBeans = vi.fn()
beforeEach(() => void vi.mocked(getWallet).mockReset().mockResolvedValueOnce({ balance: 500 }))

test.each([
  ['the beans are gone: it is done', lost, [500, 300], {}],
  ['the beans are there: it has failed', lost, [500], lost],
  ['nobody can tell: the user looks first', lost, [], { message: expect.stringContaining('以免重复支付') }],
  ['the server has refused', { code: 500 }, [300], { code: 500 }],
])('without a good answer, %s', async (_, failure, balances, outcome) => {
  const wallet = vi.mocked(getWallet).mockRejectedValueOnce(lost)
  for (const balance of balances) wallet.mockResolvedValueOnce({ balance })
  if (balances.length) wallet.mockResolvedValue({ balance: balances.at(-1)! })
  else wallet.mockRejectedValue(lost)
  const paid = payWithBeans({ price: 200, offerBeans, send: () => Promise.reject(failure) })
  expect(await paid.catch(error => error)).toEqual(outcome)
})

test('who has too little is offered beans, and who changes their mind or leaves the page pays nothing', async () => {
  const send = vi.fn()
  expect(await payWithBeans({ price: 501, offerBeans, send })).toBeUndefined()
  expect(offerBeans).toHaveBeenCalledWith(500)
  vi.mocked(getWallet).mockResolvedValue({ balance: 500 })
  expect(await payWithBeans({ price: 500, offerBeans, isWanted: async () => false, send })).toBeUndefined()
  setPageRoutes([{ path: 'home' }])
  const paid = payWithBeans({ price: 500, offerBeans, send })
  openPage('home')
  expect(await paid).toBeUndefined()
  expect(send).not.toHaveBeenCalled()
})
