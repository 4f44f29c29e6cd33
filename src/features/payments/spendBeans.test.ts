import { beforeEach, expect, test, vi } from 'vitest'
import { getWallet } from '@/api/wallet'
import { TransportError } from '@/platform/http'
import { spendBeans } from './spendBeans'

vi.mock('@/api/wallet')
vi.mock('@/platform/pause', () => ({ pause: async () => {} }))

const lost = new TransportError('request:fail answer lost')
beforeEach(() => void vi.mocked(getWallet).mockReset().mockResolvedValueOnce({ balance: 500 }))

test.each([
  ['the beans are gone: it is done', lost, 300, 'done'],
  ['the beans are there: it has failed', lost, 500, lost],
  ['nobody can tell: the user looks first', lost, undefined, { message: expect.stringContaining('以免重复支付') }],
  ['the server has refused', { code: 500 }, 300, { code: 500 }],
])('without a good answer, %s', async (_, failure, balance, outcome) => {
  if (balance === undefined) vi.mocked(getWallet).mockRejectedValue(lost)
  else vi.mocked(getWallet).mockRejectedValueOnce(lost).mockResolvedValue({ balance })
  const spent = spendBeans(200, () => Promise.reject(failure))
  expect(
    await spent.then(
      () => 'done',
      error => error,
    ),
  ).toEqual(outcome)
})
