/*
 * Runs a prize draw in which accounts earn chances by registering and by bringing friends.
 * rewardRegistration adds the chances and tells the inviter over any open socket; the draw route
 * spends one chance per new request id and remembers the result. The chances, results and sockets
 * are kept per account, while the list of recent draws is shared by all. The open routes show the
 * prizes and recent draws to visitors too.
 */
import { randomInt } from 'node:crypto'
import { Hono } from 'hono'
import type { WebSocket } from 'ws'
import { INVITEE_REGISTERED_EVENT } from '@/realtime/businessSocket'
import { ok, refuse, type Env, type Family } from '../server'
import { accountOfToken, accounts, demoAccount, HOUR, perAccount, type Account } from '../world'

/**
 * The summary in invitations.ts also counts 2 for each friend, so a change to
 * inviteRegisterDrawCount has to be made there as well.
 */
const REWARDS = { registerDrawCount: 1, inviteRegisterDrawCount: 2 }

/**
 * The order matters: a prize's place plus one is its slotNo, and the draw route answers with that
 * same number.
 */
const PRIZES = ['10 铜匙', '专业版会员 7 天', '50 金豆', '行业报告 1 份', '企业信用报告 1 份', '100 金豆', '20 铜匙']

interface DrawChances {
  /** The draws that the account has left. */
  left: number
  /** Who registered with its code. */
  friends: { phone: string; time: number }[]
  /** What came of each draw, by its request. */
  results: Map<string, object>
}

export const drawChances = perAccount((account): DrawChances => {
  if (account !== demoAccount) return { left: 0, friends: [], results: new Map() }
  return {
    left: 3,
    friends: [
      { phone: '13705718826', time: Date.now() - 5 * HOUR },
      { phone: '18658110093', time: Date.now() - 52 * HOUR },
    ],
    results: new Map(),
  }
})

const listening = perAccount(() => new Set<WebSocket>())

/** A new account may draw, and so may the one whose code it brought. */
export function rewardRegistration(account: Account, invitationCode = ''): void {
  drawChances(account).left += REWARDS.registerDrawCount
  // The new account is left out so that its own code can't reward it. Without an inviter it still
  // keeps the draw added above.
  const inviter = accounts.find(other => other !== account && other.invitationCode === invitationCode)
  if (!inviter) return
  drawChances(inviter).left += REWARDS.inviteRegisterDrawCount
  drawChances(inviter).friends.unshift({ phone: account.phone, time: Date.now() })
  // The inner data is JSON text inside JSON, so the receiver has to parse twice.
  const event = JSON.stringify({
    type: INVITEE_REGISTERED_EVENT,
    data: JSON.stringify({ recordId: `r${account.id}`, phone: account.phone }),
  })
  // An account can have several connections open, and each of them gets the event.
  for (const socket of listening(inviter)) socket.send(event)
}

/** What everybody drew last. */
const draws = [
  { userDisplayName: '周弈衡', avatarUrl: '/static/people/zhouyiheng.webp', prizeName: PRIZES[2], drawTime: Date.now() - HOUR },
  { userDisplayName: '徐清禾', avatarUrl: '/static/people/xuqinghe.webp', prizeName: PRIZES[1], drawTime: Date.now() - 9 * HOUR },
  { userDisplayName: '', avatarUrl: '', prizeName: PRIZES[0], drawTime: Date.now() - 30 * HOUR },
].map((draw, i) => ({ recordId: i + 1, ...draw }))

/**
 * Accepts version 4 UUIDs in lower case: the third group starts with 4 and the fourth with 8, 9, a
 * or b.
 */
const UUID = /^[\da-f]{8}-[\da-f]{4}-4[\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/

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
          recentRecordList: draws.slice(0, 20),
        }),
      )
    }),
  signedIn: new Hono<Env>().post('/client/key-draw/draw', async c => {
    const { requestId = '' } = await c.req.json<{ requestId?: string }>()
    const { account } = c.var
    const chances = drawChances(account)
    if (!UUID.test(requestId)) return c.json(refuse('抽奖请求无效'))
    // Looked up before the chances are counted, so a repeated request gets its first result back
    // even when no draws are left, and spends nothing.
    const known = chances.results.get(requestId)
    if (known) return c.json(ok(known))
    if (!chances.left) return c.json(refuse('抽奖次数已用完'))
    // Nothing is awaited between the lookup and storing the result, so two requests with the same
    // id can't both spend a chance.
    chances.left--
    const slot = randomInt(PRIZES.length)
    // Newest goes first because the page shows the first 20. Nothing is removed, so the length
    // gives a fresh recordId: after the three initial draws comes 4.
    draws.unshift({
      recordId: draws.length + 1,
      userDisplayName: account.name,
      avatarUrl: account.avatar,
      prizeName: PRIZES[slot],
      drawTime: Date.now(),
    })
    // Index 2 gives slotNo 3, the prize 50 金豆 and rewardGranted true; index 3 gives slotNo 4 and
    // false.
    const result = { slotNo: slot + 1, prizeName: PRIZES[slot], rewardGranted: slot % 2 === 0, availableDrawCount: chances.left }
    chances.results.set(requestId, result)
    return c.json(ok(result))
  }),
  sockets: {
    '/ws/business/:accountId': (socket, { accountId }, account) => {
      // An account may listen only to its own channel; 1008 is the WebSocket close code for a
      // policy violation.
      if (accountId !== String(account.id)) return socket.close(1008, '无权访问')
      listening(account).add(socket)
      // Closed sockets leave the set, so rewardRegistration doesn't go on sending to them.
      socket.on('close', () => listening(account).delete(socket))
    },
  },
} satisfies Family
