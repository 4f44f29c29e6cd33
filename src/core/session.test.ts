import { expect, test } from 'vitest'
import { accountIdOf, tokensOf } from './session'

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

test.each([
  [{ clientAccountId: 7, id: 1 }, '7'],
  [{ data: { clientAccountId: '8' }, id: 1 }, '8'],
  [{ clientInfo: { clientAccountId: 9, id: 2 } }, '9'],
  [{ saTokenInfo: { loginId: 5 } }, '5'],
  [{}, ''],
])('the account id of %j', (answer, id) => expect(accountIdOf(answer)).toBe(id))
