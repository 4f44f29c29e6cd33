import { Hono } from 'hono'
import { ok, type Family } from '../server'
import { accountOfToken, accounts, perAccount, type Account } from '../world'

const REWARDS = { registerDrawCount: 1, inviteRegisterDrawCount: 2 }

const PRIZES = ['10 铜匙', '专业版会员 7 天', '50 金豆', '谢谢参与', '企业信用报告 1 份', '100 金豆', '20 铜匙']

/** The draws that an account has left. */
export const drawChances = perAccount(() => ({ left: 0 }))

/** A new account may draw, and so may the one whose code it brought. */
export function rewardRegistration(account: Account, invitationCode = ''): void {
  drawChances(account).left += REWARDS.registerDrawCount
  const inviter = accounts.find(other => other !== account && other.invitationCode === invitationCode)
  if (inviter) drawChances(inviter).left += REWARDS.inviteRegisterDrawCount
}

export default {
  // Visitors see the prizes before they register.
  open: new Hono()
    .get('/client/key-draw/reward-config', c => c.json(ok(REWARDS)))
    .get('/client/key-draw/page-info', c => {
      const account = accountOfToken(c.req.header('satoken') ?? '')
      return c.json(
        ok({
          campaignId: 1,
          campaignName: '注册抽大奖',
          availableDrawCount: account ? drawChances(account).left : 0,
          slotList: PRIZES.map((prizeName, i) => ({ slotNo: i + 1, prizeName })),
          recentRecordList: [],
        }),
      )
    }),
} satisfies Family
