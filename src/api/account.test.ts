import { expect, test, vi } from 'vitest'
import { httpPost } from '@/core/request'
import { session } from '@/core/session'
import { clearSessionState, saveLoginTokens } from '@/core/sessionLife'
import { bindCurrentAccount, unbindWechat } from './account'

vi.mock('@/core/request')

test.each([
  ['binding', () => bindCurrentAccount('wechat', { code: 'c', state: 'default' })],
  ['unbinding', () => unbindWechat({ code: '1234' })],
])('the tokens that %s renews reach the session that asked for it, and no later one', async (_, send) => {
  const renewed = { satoken: 'renewed', clientAccountId: 7 }
  vi.mocked(httpPost).mockResolvedValue(renewed)
  saveLoginTokens({ satoken: 'a', clientAccountId: 7 })
  await send()
  expect(session.token).toBe('renewed')

  const late = send()
  clearSessionState()
  saveLoginTokens({ satoken: 'b', clientAccountId: 8 })
  await late
  expect([session.token, session.accountId]).toEqual(['b', '8'])
})
