import { Hono } from 'hono'
import { createOrder, packageOfId } from '../orders'
import { PACKAGES } from '../packages'
import { ok, refuse, type Env, type Family } from '../server'
import { balanceOf, movementsOf } from '../wallet'

const MOST_BEANS = 20_000

const KINDS: Record<string, (price: number) => boolean> = { 1: price => price > 0, 2: price => price < 0 }

export default {
  signedIn: new Hono<Env>()
    .get('/pay/wallet/get', c => c.json({ code: 0, msg: '', data: { balance: balanceOf(c.var.account) } }))
    .get('/pay/wallet-recharge-package/list', c => {
      const rows = PACKAGES.filter(({ packageType }) => packageType === c.req.query('packageType'))
      const common = { accountName: '北程科技（杭州）有限公司', bankName: '招商银行杭州分行', accountNo: '571900123410188' }
      return c.json(ok(rows, { common }))
    })
    .post('/pay/wallet-recharge/create', async c => {
      const { packageId, payPrice } = await c.req.json<{ packageId?: string; payPrice: number }>()
      const bought = packageOfId(packageId)
      if (packageId === undefined ? !(payPrice >= 1 && payPrice <= MOST_BEANS * 100) : !bought)
        return c.json(refuse('套餐不存在'))
      if (!Number.isInteger(payPrice) || (bought && bought.payPrice !== payPrice))
        return c.json(refuse('套餐价格已变更，请刷新后重试'))
      return c.json(ok({ payOrderId: createOrder(c.var.account, payPrice, bought).id }))
    })
    .get('/pay/wallet-transaction/page', c => {
      const { pageNo = '1', pageSize = '20', type = '', 'createTime[0]': from = '', 'createTime[1]': to = '~' } = c.req.query()
      const rows = movementsOf(c.var.account).filter(
        ({ price, createTime }) => (KINDS[type]?.(price) ?? true) && createTime >= from && createTime <= to,
      )
      const start = (Number(pageNo) - 1) * Number(pageSize)
      return c.json(ok({ list: rows.slice(start, start + Number(pageSize)), total: rows.length }))
    }),
} satisfies Family
