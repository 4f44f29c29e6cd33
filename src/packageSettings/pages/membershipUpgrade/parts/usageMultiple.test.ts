import { expect, test, vi } from 'vitest'
import { getPayOrder } from '@/api/payments'
import { getClientInfo } from '@/core/account'
import { usageMultiple } from './usageMultiple'

vi.mock('@/api/payments')
vi.mock('@/core/account')

const bought = (purchasePercentage?: number, currentSourcePercentage?: number) => ({
  tokenType: 2,
  purchasePercentage,
  currentSourcePercentage,
})
const notice = (...tokens: object[]) => ({ quotaNotice: { needNotice: true }, tokens })

test.each([
  ['the order', 2.346, notice(bought(300, 100)), 2.35],
  ['the quota', 0, notice(bought(100, 50), bought(200, 50), bought(70), { tokenType: 1 }), 3],
  ['nothing: the quota has not grown', 0, notice(bought(100.001, 100)), 0],
  ['nothing: the server says nothing of it', 0, { tokens: [bought(300, 100)] }, 0],
  ['nothing: percentages cannot be compared', 0, { ...notice(bought(300, 100)), percentageCalculable: false }, 0],
])('the growth is told by %s', async (_, increaseMultiple, queryToken, multiple) => {
  vi.mocked(getPayOrder).mockResolvedValue({ isPaid: true, increaseMultiple })
  vi.mocked(getClientInfo).mockResolvedValue({ queryToken })
  expect(await usageMultiple('P')).toBe(multiple)
})

test('a server that does not answer only leaves the growth out', async () => {
  vi.mocked(getPayOrder).mockRejectedValue({})
  vi.mocked(getClientInfo).mockRejectedValue({})
  expect(await usageMultiple('P')).toBe(0)
})
