/*
 * Serves what newcomers see before signing in, namely banners, channel posters and the inviter's
 * card, and counts what signed-in users have made. The open calls only read fixed tables and the
 * account list; the signed-in one adds to a count kept in memory per account.
 */
import { Hono } from 'hono'
import { ok, refuse, type Env, type Family } from '../server'
import { accounts, type Account } from '../world'

/**
 * Ids are not written here: the handler numbers the banners from 1 by position, so reordering them
 * changes their ids.
 */
const BANNERS = [
  { title: '一句话，找到对的人', memo: '供应、采购、融资，智能体替你先筛一遍', picUrl: '/static/items/samples.webp' },
  { title: '信用，让生意更快', memo: '一份档案，合作前就看得明白', picUrl: '/static/items/profiles.webp' },
  { title: '从样品到交付', memo: '', picUrl: '/static/items/cups.webp' },
]

/** Promotion links that are running, with their posters. */
const CHANNELS: Record<string, { img01: string; img02: string }> = {
  EXPO2026: { img01: '/static/kpbg2.png', img02: '/static/posters/expo.png' },
  PLAIN: { img01: '/static/kpbg3.png', img02: '' },
}

const made = new Map<Account, number>()

export default {
  open: new Hono()
    .get('/client/login/banner/list', c =>
      c.json(ok(null, { bannerList: BANNERS.map((banner, i) => ({ id: i + 1, ...banner })) })),
    )
    .get('/client/login/getbycode', c => {
      // A missing code becomes empty text, which is no key of the table, so it is refused like an
      // unknown one.
      const channelH5 = CHANNELS[c.req.query('channelH5Code') ?? '']
      return c.json(channelH5 ? ok(null, { channelH5 }) : refuse('推广链接已失效'))
    })
    .get('/client/invite/person/link-info', c => {
      const inviter = accounts.find(account => account.invitationCode === c.req.query('invitationCode'))
      return c.json(inviter ? ok({ inviterDisplayName: inviter.name, inviterAvatarUrl: inviter.avatar }) : refuse('邀请码无效'))
    }),
  signedIn: new Hono<Env>().post('/heartbeat/messages/invite-success-push', async c => {
    const { userId, noticeType } = await c.req.json<{ userId: string; noticeType?: string }>()
    if (!accounts.some(account => account.id === Number(userId))) return c.json(refuse('邀请人不存在'))
    // Without a notice type the call only confirms that the user exists; nothing is counted and
    // `skipped` is left out.
    if (!noticeType) return c.json(ok())
    // Whoever has made three things is asked to invite friends.
    const count = (made.get(c.var.account) ?? 0) + 1
    made.set(c.var.account, count)
    // `skipped` is false exactly once per account, on the third counted call; the fourth makes the
    // count 4 and it is true again.
    return c.json(ok({ skipped: count !== 3 }))
  }),
} satisfies Family
