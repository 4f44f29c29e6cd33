import { Hono } from 'hono'
import { ok, refuse, type Family } from '../server'
import { accountOfPhone, createAccount, openSession, type Account } from '../world'
import { identitiesOf } from './identity'

/** The code that signs any phone in. */
const CODE = '1234'

/** A sign-in answer as the server gives it: its fields stand at the top level, not under `data`. */
export function signInAnswer(account: Account) {
  const token = openSession(account)
  const isFirstLogin = account.fresh
  account.fresh = false
  return {
    code: 200,
    msg: '登录成功',
    success: true,
    satoken: token,
    saTokenInfo: { tokenName: 'satoken', tokenValue: token, loginId: account.id },
    clientAccountId: account.id,
    isFirstLogin,
    clientInfo: { id: account.id + 50_000, clientAccountId: account.id, username: account.phone, userName: account.name },
    identityList: identitiesOf(account),
  }
}

export default {
  open: new Hono()
    .post('/client/account/auth/sendLoginCode', c => c.json(ok({ send: true })))
    .post('/client/account/auth/login', async c => {
      const { phone, code } = await c.req.json<{ phone: string; code: string }>()
      if (code !== CODE) return c.json(refuse('验证码错误'))
      return c.json(signInAnswer(accountOfPhone(phone) ?? createAccount(phone)))
    }),
} satisfies Family
