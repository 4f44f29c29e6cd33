/*
 * Runs one lottery activity: an account joins, a control route holds the draw for it, and a win
 * can be redeemed once. The state of each account is its Entry, to which joining adds joinedAt and
 * the draw adds win, in that order. Tickets aren't stored but worked out from joinedAt and the
 * friends in drawChances, so a friend's registration adds one by itself.
 */
import { Hono } from 'hono'
import { ok, refuse, type Env, type Family } from '../server'
import { accountOfPhone, DAY, demoAccount, perAccount, timeText, type Account } from '../world'
import { drawChances } from './keyDraw'

const ACTIVITY_ID = 12
/**
 * Set once when the module loads: nine days ahead, at 20:00 local time. Sign-up is shown as ending
 * a day earlier.
 */
const drawTime = new Date(Date.now() + 9 * DAY).setHours(20, 0, 0, 0)

/**
 * An empty entry is an account that hasn't joined. A loss is stored as a win with isWin 0, so a
 * missing win means that no draw was held.
 */
interface Entry {
  joinedAt?: number
  /** What the draw brought the account. */
  win?: { isWin: 0 | 1; status: 0 | 1; redeemCode: string; redeemTime: string }
}

const entryOf = perAccount((account): Entry => (account === demoAccount ? { joinedAt: Date.now() - 6 * DAY } : {}))

/**
 * The status turns from 1 to 2 once the account's draw was held, whether it won or lost.
 */
function joinInfo(account: Account) {
  const { joinedAt, win } = entryOf(account)
  return { activityId: ACTIVITY_ID, status: win ? 2 : 1, joined: !!joinedAt, drawTime: timeText(drawTime) }
}

/** One for signing up and one for every friend who registered. */
function ticketsOf(account: Account) {
  const { joinedAt } = entryOf(account)
  // Friends bring no tickets until the account itself has joined.
  if (!joinedAt) return []
  // New friends are put at the front of their list, so numbers count down. With two friends the
  // tickets end in 003, 002 and 001, and the sign-up ticket stays 001 as more friends come.
  return [...drawChances(account).friends.map(friend => friend.time), joinedAt].map((time, i, all) => ({
    ticket_no: `VQ${account.id}${String(all.length - i).padStart(3, '0')}`,
    create_time: timeText(time),
  }))
}

/** What a promotion leads to. */
const SIGNUP_PAGE = `<!doctype html>
<html lang="zh-CN">
  <meta charset="utf-8">
  <meta name="viewport" content="width=device-width">
  <title>活动报名</title>
  <body style="font: 16px/1.6 sans-serif; margin: 24px">
    <h1 style="font-size: 22px">春季供需对接会</h1>
    <p>三十家采购方现场对接，报名后由专人联系。</p>
    <form method="post"><input name="phone" type="tel" required placeholder="手机号"> <button>报名</button></form>
  </body>
</html>`

export default {
  open: new Hono()
    .get('/activity/signup', c => c.html(SIGNUP_PAGE))
    .post('/activity/signup', c => c.html(SIGNUP_PAGE.replace(/<form.*form>/, '<p>报名成功</p>')))
    /** Holds the draw for one account. */
    .post('/control/lottery/draw', async c => {
      const { phone, isWin = 1 } = await c.req.json<{ phone: string; isWin?: 0 | 1 }>()
      const account = accountOfPhone(phone)
      // The draw needs an account that has joined, so a test has to call the join route first,
      // except for the demo account.
      if (!account || !entryOf(account).joinedAt) return c.json(refuse('该账号没有报名'))
      // Replaces an earlier outcome together with its redemption, so the same account can go
      // through the draw again.
      entryOf(account).win = { isWin, status: 0, redeemCode: isWin ? `GOLD-${account.id}-7K2M` : '', redeemTime: '' }
      return c.json(ok())
    }),
  signedIn: new Hono<Env>()
    .get('/client/lottery/joinPageInfo', c =>
      c.json(
        ok({
          ...joinInfo(c.var.account),
          ruleText: '专属个性化大模型及其唯一注册编号;优先体验新智能体;每月赠送 100 金豆',
          signupEndTime: timeText(drawTime - DAY),
          signupUserCount: 12_846,
        }),
      ),
    )
    .get('/client/lottery/joinDetail', c => {
      const { account } = c.var
      const tickets = ticketsOf(account)
      return c.json(
        ok({
          ...joinInfo(account),
          myTicketCount: tickets.length,
          myInviteCount: drawChances(account).friends.length,
          ticketTop10: tickets.slice(0, 10),
        }),
      )
    })
    .post('/client/lottery/join', c => {
      // Joining again keeps the first time, and with it the date on the sign-up ticket.
      entryOf(c.var.account).joinedAt ??= Date.now()
      return c.json(ok())
    })
    .get('/client/lottery/myWin', c => {
      const { win } = entryOf(c.var.account)
      // The query gives text, hence Number; the redeem route reads JSON and takes only the number
      // itself. A loss is answered here too, with isWin 0.
      return c.json(win && Number(c.req.query('activityId')) === ACTIVITY_ID ? ok(win) : refuse('尚未开奖'))
    })
    .post('/client/lottery/redeem', async c => {
      const { activityId } = await c.req.json<{ activityId: number }>()
      const { win } = entryOf(c.var.account)
      if (activityId !== ACTIVITY_ID || !win?.isWin) return c.json(refuse('没有可兑换的奖品'))
      if (win.status) return c.json(refuse('奖品已兑换'))
      // Changes the stored win, so a second attempt stops at the status check and myWin shows when
      // it was redeemed.
      Object.assign(win, { status: 1, redeemTime: timeText() })
      return c.json(ok(win))
    }),
} satisfies Family
