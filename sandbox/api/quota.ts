/*
 * Lets a signed-in user turn beans into tokens or allow extra use; the quota module decides, and
 * its true or false becomes an ok or a refusal.
 */
import { Hono } from 'hono'
import { allowExtra, buyTokens } from '../quota'
import { ok, refuse, type Env, type Family } from '../server'

export default {
  signedIn: new Hono<Env>()
    .post('/client/login/exchangeToken', async c => {
      const { num } = await c.req.json<{ num: number }>()
      // Written as a negation so that a missing num is refused too; 250 fails on the remainder.
      if (!(num >= 100) || num % 100) return c.json(refuse('请输入有效的充值金豆数量'))
      return c.json(buyTokens(c.var.account, num) ? ok() : refuse('金豆余额不足'))
    })
    .post('/client/login/ackTokenExtraConsent', async c => {
      const { baseTokenId } = await c.req.json<{ baseTokenId?: string }>()
      return c.json(allowExtra(c.var.account, baseTokenId) ? ok(true) : refuse('用量周期已更新，请重新发起生成'))
    }),
} satisfies Family
