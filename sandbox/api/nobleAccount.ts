import { Hono } from 'hono'
import { memberOf } from '../chat/members'
import { people } from '../people'
import { ok, pageOf, type Call, type Env, type Family } from '../server'
import { demoAccount, withAddresses } from '../world'

/** Whom the ready account has marked as interesting, and who has marked it; nobody has marked anybody else yet. */
const MARKED = { my: people.slice(1, 14), me: people.slice(20, 24) }

const interests = (side: keyof typeof MARKED) => (c: Call) => {
  const { pageNum, pageSize } = c.req.query()
  const marked = c.var.account === demoAccount ? MARKED[side] : []
  const rows = pageOf(marked, pageNum, pageSize).map(({ account }) => ({
    userId: account.id,
    nickName: account.name,
    avatarUrl: account.avatar,
    companyName: account.company,
    identityName: memberOf(account).position,
  }))
  return c.json(withAddresses(ok(null, { rows })))
}

export default {
  signedIn: new Hono<Env>()
    .get('/client/noble/account/rights/stat', c =>
      c.json(
        ok({
          recommend: { total: 50, used: 12, remain: 38, useDaily: true },
          swipe: { total: 30, used: 7, remain: 23, useDaily: true },
          interestMe: { total: 20, used: 4 },
        }),
      ),
    )
    .get('/client/noble/account/interest/my', interests('my'))
    .get('/client/noble/account/interest/me', interests('me')),
} satisfies Family
