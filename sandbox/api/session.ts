import { Hono } from 'hono'
import { quotaOf } from '../quota'
import { ok, type Env, type Family } from '../server'

/** What every start of the app asks. */
export default {
  open: new Hono().get('/client/login/isupdate', c => c.json({ code: 200, isupdate: '0', url: '' })),
  signedIn: new Hono<Env>().get('/client/login/clientInfo', c => {
    const { id, name, avatar } = c.var.account
    return c.json(ok({ clientAccountId: id, nickName: name, avatar }, { queryToken: quotaOf(c.var.account) }))
  }),
} satisfies Family
