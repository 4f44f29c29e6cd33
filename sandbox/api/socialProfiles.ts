import { Hono } from 'hono'
import { ok, refuse, type Env, type Family } from '../server'
import { accounts, type Account } from '../world'

/** How well somebody keeps their word, and how much they can do. */
export const scoresOf = ({ id }: Pick<Account, 'id'>) => ({
  reputationValue: 3.4 + (id % 8) / 5,
  strengthValue: 60 + ((id * 7) % 40),
})

export default {
  signedIn: new Hono<Env>().get('/client/social/profile/score', c => {
    const id = Number(c.req.query('id'))
    if (!accounts.some(account => account.id === id)) return c.json(refuse('用户不存在'))
    return c.json(ok(scoresOf({ id })))
  }),
} satisfies Family
