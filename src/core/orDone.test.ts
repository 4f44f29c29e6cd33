import { expect, test } from 'vitest'
import { storage } from '@/platform/storage'
import { orDone } from './orDone'

const lost = { message: 'lost' }
const lose = () => Promise.reject(lost)

test.each([
  ['an answer', async () => 'ok', async () => false, { value: 'ok' }],
  ['what was done unheard', lose, async () => true, { status: 'fulfilled' }],
  ['what was not done', lose, async () => false, { reason: lost }],
  ['what nobody can tell', lose, lose, { reason: lost }],
])('%s', async (_, change, isDone, expected) => {
  expect((await Promise.allSettled([orDone(change(), isDone)]))[0]).toMatchObject(expected)
})

test('nobody looks for it under another account', async () => {
  storage.set('clientInfo', { clientAccountId: '1' })
  const change = orDone(lose(), async () => true)
  storage.set('clientInfo', { clientAccountId: '2' })
  await expect(change).rejects.toBe(lost)
})
