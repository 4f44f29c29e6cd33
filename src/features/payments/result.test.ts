import { expect, test } from 'vitest'
import type { MembershipOpenRequest } from '@/api/payments'
import { identities } from '@/features/identity/switchIdentity'
import type { Order } from './orders'
import { resultOf } from './result'

const NOW = Date.now()
const membership = {} as MembershipOpenRequest
const holder = { identityType: 'COMPANY', identityId: 7 }
test.each<[Partial<Order> | undefined, state: string, words: string]>([
  [undefined, 'unknown', '暂未查询到'],
  [{ membership }, 'unknown', '暂未查询到'],
  [{ paidAt: NOW }, 'whole', '支付成功'],
  [{ paidAt: NOW, membership }, 'unopened', '正在开通'],
  [{ paidAt: NOW, membership, holder }, 'waits', '恒铝'],
])('of the purchase %j it is said that it is %s', (order, state, words) => {
  identities.list = [{ ...holder, mainTitle: '恒铝' }] as unknown as typeof identities.list
  expect(resultOf(order)).toEqual({ state, text: expect.stringContaining(words) })
})
