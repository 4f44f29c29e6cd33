/*
 * Suggests nicknames and saves the name, avatar and tags that an account gives itself. A new name
 * goes both to the account and to its person identity, because that identity carries its own copy
 * of the name and avatar.
 */
import { Hono } from 'hono'
import { ok, refuse, type Env, type Family } from '../server'
import { perAccount } from '../world'
import { identitiesOf } from './identity'

const NICKNAMES = ['远山有信', '竹影清风', '稳健的航海家', '晨光合伙人', '北纬三十度', '不急不躁的掌柜']
/**
 * Shared by all accounts. The remainder wraps it round: with six names, the seventh request gets
 * the first one again.
 */
let nextNickname = 0

/** What the account says about itself, for recommendations. */
const tagsOf = perAccount((): Record<string, string> => ({}))

export default {
  signedIn: new Hono<Env>()
    .get('/ai/nickname/generate', c => c.json(ok({ nickname: NICKNAMES[nextNickname++ % NICKNAMES.length] })))
    .post('/client/personal/guide/profile/save', async c => {
      const { nickName = '', avatarUrl = '' } = await c.req.json<{ nickName?: string; avatarUrl?: string }>()
      // Trimming only serves to catch blank names; the length counts surrounding spaces too.
      if (!nickName.trim() || nickName.length > 20) return c.json(refuse('昵称须为 1 到 20 个字'))
      if (nickName.includes('官方')) return c.json(refuse('昵称不能使用“官方”字样'))
      const { account } = c.var
      account.name = nickName
      account.avatar = avatarUrl
      // The assertion holds because identitiesOf puts a PERSON entry into every list it builds.
      const person = identitiesOf(account).find(entry => entry.identityType === 'PERSON')!
      Object.assign(person, { identityName: nickName, mainTitle: nickName, avatar: avatarUrl })
      return c.json(ok())
    })
    .post('/heartbeat/user-tags/manual', async c => {
      const tags = await c.req.json<Record<string, string>>()
      if (tags.userId !== String(c.var.account.id)) return c.json(refuse('只能保存自己的标签'))
      // Merges: tags sent earlier stay unless the new ones use the same key.
      Object.assign(tagsOf(c.var.account), tags)
      return c.json(ok())
    }),
} satisfies Family
