/*
 * Stores each user's wishes for the secretary and lets it speak first, once. Every call names a
 * user and is refused unless that is the signed-in account. The saved frequency decides later
 * whether the unasked message may go out, and a flag beside the settings remembers that it has.
 */
import { Hono } from 'hono'
import { say } from '../agent/secretary'
import { ok, refuse, type Env, type Family } from '../server'
import { demoAccount, perAccount } from '../world'

const stateOf = perAccount(account => ({
  settings: {
    userName: account === demoAccount ? '知夏' : '',
    userInterests: account === demoAccount ? '铝型材行情、冷链物流、华东地区的产业政策' : '',
    doPersonalization: true,
    reachoutFrequency: 1,
  },
  /** The secretary has one thing to say to each user who has talked with it. */
  hasSpoken: false,
}))

const WORDS = '刚看到 6063 铝型材的现货价比昨天低了 0.4 元/公斤，您的报价可以再让一点。要我重算一遍底线吗？'

export default {
  signedIn: new Hono<Env>()
    .get('/heartbeat/settings', c =>
      c.json(c.req.query('userId') === String(c.var.account.id) ? ok(stateOf(c.var.account).settings) : refuse('无权查看')),
    )
    .put('/heartbeat/settings', async c => {
      const { userId, userName, userInterests, doPersonalization, reachoutFrequency } = await c.req.json()
      if (userId !== String(c.var.account.id)) return c.json(refuse('无权修改'))
      // The texts may be empty but not missing, so a user can clear a name or interests.
      const isComplete =
        [userName, userInterests].every(text => typeof text === 'string') && typeof doPersonalization === 'boolean'
      // `includes` does not convert types, so the text '1' is refused; the number 0 is valid and
      // turns unasked messages off.
      if (!isComplete || ![0, 1, 2, 3].includes(reachoutFrequency)) return c.json(refuse('参数有误'))
      // Built from the four checked fields alone, so anything else in the body is dropped. The
      // spoken flag lies outside the settings and survives a save.
      stateOf(c.var.account).settings = { userName, userInterests, doPersonalization, reachoutFrequency }
      return c.json(ok(null, { msg: '保存成功' }))
    })
    .post('/heartbeat/messages/proactive', async c => {
      const { userId } = await c.req.json()
      if (userId !== String(c.var.account.id)) return c.json(refuse('无权操作'))
      const state = stateOf(c.var.account)
      const mayNot = state.hasSpoken || !state.settings.reachoutFrequency
      // `say` is reached only if speaking is still allowed. When it fails the flag stays false, so
      // a later call can try again.
      if (mayNot || !say(c.var.account, WORDS)) return c.json(ok({ skipped: true, message: '' }))
      state.hasSpoken = true
      return c.json(ok({ skipped: false, message: WORDS }))
    }),
} satisfies Family
