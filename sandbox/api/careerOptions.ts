/*
 * Keeps two lists of channel codes per account, `selected` and `removed`, which are read together
 * and replaced together.
 */
import { Hono } from 'hono'
import { ok, refuse, type Env, type Family } from '../server'
import { perAccount } from '../world'

/** Which kinds of business items the account wants to see; nothing until it has chosen. */
const optionsOf = perAccount(() => ({ selected: [] as string[], removed: [] as string[] }))

/**
 * An empty array passes, so an account can clear its choice.
 */
const isCodes = (value: unknown): value is string[] => Array.isArray(value) && value.every(code => typeof code === 'string')

export default {
  signedIn: new Hono<Env>()
    .get('/client/personal/guide/career/options', c => c.json(ok(optionsOf(c.var.account))))
    .post('/client/personal/guide/career/options', async c => {
      const { selected, removed } = await c.req.json<{ selected: unknown; removed: unknown }>()
      if (!isCodes(selected) || !isCodes(removed)) return c.json(refuse('频道有误'))
      // Both lists are checked before this line, so a malformed one leaves the earlier choice
      // untouched.
      Object.assign(optionsOf(c.var.account), { selected, removed })
      return c.json(ok())
    }),
} satisfies Family
