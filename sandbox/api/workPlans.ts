import { Hono } from 'hono'
import { plansOf } from '../agent/workflow'
import { ok, refuse, type Env, type Family } from '../server'

export default {
  signedIn: new Hono<Env>()
    .get('/ai/items/itemPlan', c => {
      const { pageNum = 1, pageSize = 10 } = c.req.query()
      const plans = plansOf(c.var.account)
      const from = (Number(pageNum) - 1) * Number(pageSize)
      return c.json(ok(null, { rows: plans.slice(from, from + Number(pageSize)), total: plans.length }))
    })
    .get('/ai/work/processNext', c => c.json(c.req.query('memoryId') ? ok() : refuse('缺少会话'))),
} satisfies Family
