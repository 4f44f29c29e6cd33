import { randomUUID } from 'node:crypto'
import { Hono } from 'hono'
import { openMembership, ownOrder, pay, problemWith, type Order } from '../orders'
import { ok, refuse, type Env, type Family } from '../server'
import { demoAccount } from '../world'

/** What WeChat knows an order by. */
const prepared = new Map<string, Order>()

/** Which order each purchase through Apple was accepted for. */
const transactions = new Map<string, Order>()

/** What WeChat wants to know, in the form of each way to it. */
function wechatParameters(order: Order, isMiniProgram: boolean): string {
  const prepayid = randomUUID()
  prepared.set(prepayid, order)
  const nonceStr = prepayid.slice(0, 8)
  const timestamp = Math.round(Date.now() / 1000)
  return JSON.stringify(
    isMiniProgram
      ? { timeStamp: String(timestamp), nonceStr, packageValue: `prepay_id=${prepayid}`, signType: 'RSA', paySign: 'sandbox' }
      : { appid: 'wx0000000000000000', partnerid: '1900000001', prepayid, noncestr: nonceStr, timestamp, sign: 'sandbox' },
  )
}

export default {
  open: new Hono()
    /** Where WeChat tells that an order was paid. It takes the money for an order only once. */
    .post('/payment-services/wechat/:prepayid', c => {
      const order = prepared.get(c.req.param('prepayid'))
      const problem = problemWith(order)
      if (!problem) pay(order!)
      return c.json(problem ? refuse(problem) : ok(), problem ? 409 : 200)
    }),

  signedIn: new Hono<Env>()
    .post('/pay/order/submit', async c => {
      const { id, channelCode, channelExtras } = await c.req.json()
      const order = ownOrder(c.var.account, id)
      const problem = problemWith(order)
      if (problem) return c.json(refuse(problem))
      if (channelCode === 'wx_app') return c.json(ok({ displayContent: wechatParameters(order!, false) }))
      if (channelCode === 'wx_lite' && channelExtras?.openid)
        return c.json(ok({ displayContent: wechatParameters(order!, true) }))
      if (channelCode !== 'mock' || c.var.account !== demoAccount) return c.json(refuse('该支付方式不可用'))
      pay(order!)
      return c.json(ok({}))
    })
    .get('/pay/order/get', c => {
      const order = ownOrder(c.var.account, c.req.query('id'))
      if (!order) return c.json(refuse('订单不存在'))
      const { id, price, status, increaseMultiple } = order
      return c.json(ok({ id, price, status: status === 'paid' ? 10 : 0, memberQuotaChange: { increaseMultiple } }))
    })
    .post('/client/member/open/wechat', async c => {
      const { orderId } = await c.req.json()
      const order = ownOrder(c.var.account, orderId)
      return c.json(order && openMembership(order) ? ok() : refuse('未查询到已支付的会员订单'))
    })
    .post('/member/social-user/bind', async c => {
      const { code } = await c.req.json<{ code?: string }>()
      return c.json(code ? { code: 0, data: `openid-${code.split('.')[0]}` } : refuse('授权码无效'))
    })
    /** A receipt of the stand-in for the App Store names its product and its transaction. */
    .post('/client/pay/apple/verify', async c => {
      const { payOrderId, transactionIdentifier, receipt } = await c.req.json<Record<string, string>>()
      const order = ownOrder(c.var.account, payOrderId)
      if (!order || !transactionIdentifier || !receipt?.endsWith(`/${transactionIdentifier}`))
        return c.json(refuse('支付凭证无效'))
      const usedFor = transactions.get(transactionIdentifier)
      if (usedFor) return c.json(usedFor === order ? ok() : refuse('该凭证已用于其他订单'))
      // Apple has the money whatever became of the order's time limit.
      if (order.status === 'paid') return c.json(refuse('订单已支付'))
      transactions.set(transactionIdentifier, order)
      pay(order)
      return c.json(ok(null, { msg: '' }))
    })
    .get('/client/login/getcommonProperties', c => c.json(ok({ isIosPay: 1, isAndroidPay: 1, isDigitalhuman: 1 }))),
} satisfies Family
