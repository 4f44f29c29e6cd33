import { beforeEach, expect, test } from 'vitest'
import { storage } from '@/platform/storage'
import { accountIdOf, saveLoginTokens, session, tokensOf } from './session'

beforeEach(() => localStorage.clear())

test.each([
  [
    { satoken: 'a', saTokenInfo: { tokenValue: 'b' } },
    { token: 'a', tokenName: 'satoken', refreshToken: '' },
  ],
  [
    { saTokenInfo: { tokenValue: 'b', tokenName: 'Authorization' } },
    { token: 'b', tokenName: 'Authorization', refreshToken: '' },
  ],
  [{ data: { token: 'c', refresh_token: 'r' } }, { token: 'c', tokenName: 'satoken', refreshToken: 'r' }],
  [{ code: 200 }, { token: '', tokenName: 'satoken', refreshToken: '' }],
])('tokens of %j', (answer, tokens) => expect(tokensOf(answer)).toEqual(tokens))

test('an answer without a token stores nothing; a refresh token outlives only a renewal by the same account', () => {
  saveLoginTokens({ code: 200 })
  expect(storage.keys()).toEqual([])
  saveLoginTokens({ satoken: 'a', refreshToken: 'r' })
  storage.set('clientInfo', { clientAccountId: 7 })
  saveLoginTokens({ satoken: 'b', clientAccountId: '7' })
  expect([session.token, session.refreshToken]).toEqual(['b', 'r'])
  saveLoginTokens({ satoken: 'c', clientAccountId: 8 })
  expect([session.token, session.refreshToken, storage.get('clientInfo')]).toEqual(['c', '', undefined])
})

test.each([
  [{ clientAccountId: 7, id: 1 }, '7'],
  [{ data: { clientAccountId: '8' }, id: 1 }, '8'],
  [{ clientInfo: { clientAccountId: 9, id: 2 } }, '9'],
  [{ saTokenInfo: { loginId: 5 } }, '5'],
  [{}, ''],
])('the account id of %j', (answer, id) => expect(accountIdOf(answer)).toBe(id))
