import { Hono } from 'hono'
import { ok, refuse, type Env, type Family } from '../server'
import { accounts } from '../world'

export default {
  signedIn: new Hono<Env>().get('/client/social/profile/score', c => {
    const id = Number(c.req.query('id'))
    if (!accounts.some(account => account.id === id)) return c.json(refuse('用户不存在'))
    return c.json(ok({ reputationValue: 3.4 + (id % 8) / 5, strengthValue: 60 + ((id * 7) % 40) }))
  }),
} satisfies Family
