/*
 * Signs accounts in by code, password or outside provider, and lets a signed-in account change its
 * phone, bind or unbind a provider, or close itself. The ways to sign in end in `signInAnswer`,
 * which opens the session. An outside person without an account first gets a ticket, which
 * `bind-phone` trades for an account. Both maps live in memory and use the key "provider person",
 * so the same name under two providers stays two persons.
 */
import { randomUUID } from 'node:crypto'
import { Hono } from 'hono'
import { ok, refuse, type Env, type Family } from '../server'
import { chatCredentials } from '../chat/members'
import { items } from '../items/items'
import { accountOfPhone, closeAccount, createAccount, openSession, type Account } from '../world'
import { companies } from './enterprises'
import { identitiesOf } from './identity'
import { rewardRegistration } from './keyDraw'
import { recruitRoleOf } from './recruitment'

/** The code that signs any phone in. */
const CODE = '1234'

/** A sign-in answer as the server gives it: its fields stand at the top level, not under `data`. */
function signInAnswer(account: Account) {
  // Each answer opens a session of its own, and the token is given twice, in `satoken` and in
  // `saTokenInfo`.
  const token = openSession(account)
  // Read before the flag is cleared, so that just the first sign-in of an account reports true.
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
    im: chatCredentials(account),
    ...recruitRoleOf(account),
  }
}

/**
 * Eleven digits, the first a 1 and the second from 3 to 9.
 */
const PHONE = /^1[3-9]\d{9}$/

/** Outside accounts (WeChat, Apple) by the person they vouch for, and those that still need a phone by their ticket. */
const outsideAccounts = new Map<string, Account>()
/**
 * From ticket to "provider person"; an entry goes once a phone has been bound with it.
 */
const bindTickets = new Map<string, string>()

/** The name of the person who vouches for an account. */
const outsideAccountOf = (provider: string, account: Account): string | undefined =>
  [...outsideAccounts].find(([person, owner]) => owner === account && person.startsWith(`${provider} `))?.[0]

/** The phone's own account, or a new one for a phone that has none. */
const openAccount = (phone: string, password = '') => accountOfPhone(phone) ?? createAccount(phone, { password })

/** The stand-ins of the phone's services write the person before the dot. */
function outsideSignIn(provider: string, credential?: string) {
  // The credential "lin.x1" stands for the person "lin". An absent one becomes an empty string,
  // whose first part is empty too, and is refused.
  const [person] = (credential ?? '').split('.')
  if (!person) return refuse('授权信息无效')
  const account = outsideAccounts.get(`${provider} ${person}`)
  if (account) return signInAnswer(account)
  const bindToken = randomUUID()
  // The ticket remembers the person on the server, so the client can't name another one when it
  // binds the phone.
  bindTickets.set(bindToken, `${provider} ${person}`)
  return ok({ bindToken, expireMinutes: 10 }, { needBindPhone: true })
}

export default {
  open: new Hono()
    .post('/client/account/auth/sendRegisterCode', async c => {
      const { phone } = await c.req.json<{ phone: string }>()
      if (!PHONE.test(phone)) return c.json(refuse('手机号格式不正确'))
      // Registration wants a phone without an account; the login code below wants the opposite.
      return c.json(accountOfPhone(phone) ? refuse('该手机号已注册，请直接登录') : ok(null, { send: true }))
    })
    .post('/client/account/auth/sendLoginCode', async c => {
      const { phone } = await c.req.json<{ phone: string }>()
      return c.json(accountOfPhone(phone) ? ok(null, { send: true }) : refuse('该手机号未注册'))
    })
    .post('/client/account/auth/login', async c => {
      const { phone, code, password, invitationCode } = await c.req.json<Record<string, string>>()
      if (!phone || !PHONE.test(phone)) return c.json(refuse('手机号格式不正确'))
      if (code !== CODE) return c.json(refuse('验证码错误'))
      // This must be asked before `openAccount`, which creates the missing account and would make
      // each phone look known.
      const isNew = !accountOfPhone(phone)
      // The password counts for a new account only; an existing one keeps its own.
      const account = openAccount(phone, password)
      if (isNew) rewardRegistration(account, invitationCode)
      return c.json(signInAnswer(account))
    })
    .post('/client/login/sendForgetCode', async c => {
      const { phone } = await c.req.parseBody<{ phone: string }>()
      return c.json(accountOfPhone(phone) ? ok() : refuse('该手机号未注册'))
    })
    .post('/client/login/forgetPassword', async c => {
      const { phone, code, newPassword } = await c.req.parseBody<{ phone: string; code: string; newPassword: string }>()
      const account = accountOfPhone(phone)
      if (!account) return c.json(refuse('该手机号未注册'))
      if (code !== CODE) return c.json(refuse('验证码错误'))
      account.password = newPassword
      return c.json(ok())
    })
    .post('/client/account/auth/password/login', async c => {
      const { phone, password } = await c.req.json<{ phone: string; password: string }>()
      const account = accountOfPhone(phone)
      if (!account) return c.json(refuse('该手机号未注册'))
      // An account opened by binding is created with an empty password, so an empty one must not
      // pass by being equal.
      return c.json(password && account.password === password ? signInAnswer(account) : refuse('手机号或密码错误'))
    })
    .post('/client/account/auth/wechat/app/login', async c => {
      const { code } = await c.req.json<{ code?: string }>()
      return c.json(outsideSignIn('wechat', code))
    })
    .post('/client/account/auth/apple/app/login', async c => {
      const { identityToken } = await c.req.json<{ identityToken?: string }>()
      return c.json(outsideSignIn('apple', identityToken))
    })
    .post('/client/account/auth/:provider/sendBindPhoneCode', async c => {
      const { bindToken, phone } = await c.req.json<{ bindToken: string; phone: string }>()
      if (!bindTickets.has(bindToken)) return c.json(refuse('绑定凭证已过期，请重新授权'))
      return c.json(PHONE.test(phone) ? ok(null, { send: true, msg: '验证码已发送' }) : refuse('手机号格式不正确'))
    })
    .post('/client/account/auth/:provider/bind-phone', async c => {
      const { bindToken, phone, code } = await c.req.json<{ bindToken: string; phone: string; code: string }>()
      const person = bindTickets.get(bindToken)
      // A ticket made for one provider is not accepted on the path of another, and an unknown
      // ticket has no person at all.
      if (!person?.startsWith(c.req.param('provider'))) return c.json(refuse('绑定凭证已过期，请重新授权'))
      if (code !== CODE) return c.json(refuse('验证码错误'))
      // Spent only after the code has matched, so a mistyped code can be tried again with the same
      // ticket.
      bindTickets.delete(bindToken)
      const account = openAccount(phone)
      // From now on the same person signs in directly through `outsideSignIn`.
      outsideAccounts.set(person, account)
      return c.json(signInAnswer(account))
    }),
  signedIn: new Hono<Env>()
    .get('/client/my/getMyUsername', c => c.json(ok({ phone: c.var.account.phone, username: c.var.account.phone })))
    .get('/client/login/deleteuser', c => {
      const { account } = c.var
      closeAccount(account)
      // Emptied and refilled in place, because other modules hold the same array and an imported
      // binding can't be assigned. The filter runs before the splice, so it still sees the full
      // list.
      items.splice(0, Infinity, ...items.filter(({ publisher }) => publisher !== account))
      return c.json(ok())
    })
    .get('/client/account/getCreditReport', c => {
      // Only the exact full name matches; part of it finds nothing.
      const companyName = companies.find(name => name === c.req.query('companyName'))
      return c.json(companyName ? ok({ companyName }) : refuse('未查询到该企业，请确认全称'))
    })
    .post('/client/login/sendChangePhoneCode', async c => {
      const { phone } = await c.req.parseBody<{ phone: string }>()
      if (!PHONE.test(phone)) return c.json(refuse('手机号格式不正确'))
      return c.json(accountOfPhone(phone) ? refuse('该手机号已注册') : { ...ok(), msg: '验证码发送成功' })
    })
    .post('/client/my/updateUsername', async c => {
      const { username, oldusername, code } = await c.req.json<Record<string, string>>()
      const { account } = c.var
      if (oldusername !== account.phone) return c.json(refuse('当前手机号不正确'))
      // A phone belongs to one account, as it is what accounts are looked up by, so a taken number
      // is refused here even if no code was asked for first.
      if (!username || !PHONE.test(username) || accountOfPhone(username)) return c.json(refuse('该手机号不可用'))
      if (code !== CODE) return c.json(refuse('验证码错误'))
      // Only the phone changes. Bound providers point to the account object itself and so stay
      // bound.
      account.phone = username
      return c.json(ok())
    })
    .get('/client/account/auth/:provider/binding-status', c =>
      c.json(ok({ bound: !!outsideAccountOf(c.req.param('provider'), c.var.account) })),
    )
    .post('/client/account/auth/:provider/bind-current-account', async c => {
      const { code, identityToken } = await c.req.json<{ code?: string; identityToken?: string }>()
      const provider = c.req.param('provider')
      // `code` goes before `identityToken` when both are sent, and the person is again the part
      // before the dot.
      const [person] = (code ?? identityToken ?? '').split('.')
      const owner = outsideAccounts.get(`${provider} ${person}`)
      if (!person) return c.json(refuse('授权信息无效'))
      // Binding the same person to the same account again is allowed and changes nothing; only
      // another owner is refused.
      if (owner && owner !== c.var.account) return c.json(refuse('该账号已绑定其他手机号'))
      outsideAccounts.set(`${provider} ${person}`, c.var.account)
      return c.json({ ...ok(), msg: '绑定成功' })
    })
    .post('/client/account/auth/:provider/sendUnbindCode', c => c.json({ ...ok(), msg: '验证码已发送' }))
    .post('/client/account/auth/:provider/unbind', async c => {
      const { code } = await c.req.json<{ code?: string }>()
      // Gives the full map key, which the deletion below needs, or undefined when this provider
      // isn't bound.
      const bound = outsideAccountOf(c.req.param('provider'), c.var.account)
      if (code !== CODE) return c.json(refuse('验证码错误'))
      if (!bound) return c.json(refuse('当前账号未绑定'))
      outsideAccounts.delete(bound)
      return c.json({ ...ok(), msg: '' })
    }),
} satisfies Family
