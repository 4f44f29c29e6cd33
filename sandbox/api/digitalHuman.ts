import { Hono } from 'hono'
import { numberOf, type Fields } from '@/core/answer'
import { ok, refuse, type Env, type Family } from '../server'
import { accounts, demoAccount, perAccount, site, type Account } from '../world'

/** Each account has one at most. */
export const humanOf = perAccount((account): { record?: Fields } =>
  account === demoAccount
    ? {
        record: {
          id: 1,
          clientAccountId: String(account.id),
          originImageUrl: account.avatar,
          generatedImageUrl: account.avatar,
          avatarStyle: '现实主义',
          voiceCode: 'x5_lingxiaoxuan_flow',
          knowledgeWork: '北程科技做工商业储能，主营 100 到 500 千瓦时的柜式系统。',
          speekType: '先说结论，再说理由',
          name: account.name,
          title: '总经理',
          company: account.company,
          pipelineStatus: 5,
        },
      }
    : {},
)

const PAGE = (name: string) => `<!doctype html><html lang="zh"><meta charset="utf-8">
<meta name="viewport" content="width=device-width"><title>数字人</title>
<style>body{font:17px/1.6 sans-serif;display:grid;place-content:center;height:90vh;text-align:center;margin:0 24px}</style>
<p>你好，我是${name}的数字人。</p><p>有什么想了解的，直接跟我说吧。</p></html>`

const accountOf = (id: string | undefined): Account | undefined => accounts.find(account => String(account.id) === id)

export default {
  open: new Hono().get('/digital-human', c => c.html(PAGE(accountOf(c.req.query('id'))?.name ?? '您'))),
  signedIn: new Hono<Env>()
    .get('/client/digitalhuman/detaildig', c => {
      const id = c.req.query('clientAccountId')
      const account = id ? accountOf(id) : c.var.account
      const record = account && humanOf(account).record
      return c.json(record ? ok(record) : refuse('数字人记录不存在'))
    })
    .post('/client/digitalhuman/updatedig', async c => {
      const human = humanOf(c.var.account)
      const body = await c.req.json<Fields>()
      if (!body.originImageUrl) return c.json(refuse('请先上传头像'))
      const firstCreate = !human.record
      const { name, company } = c.var.account
      // Without an id it is a new one, which takes the place of any other.
      const id = numberOf(body.id) || numberOf(human.record?.id) + 1
      human.record = { name, company, ...human.record, ...body, id, pipelineStatus: 5 }
      return c.json(ok({ firstCreate }))
    })
    // Says where the picture is in place of a message.
    .post('/client/digitalhuman/imagetext-to-image', async c => {
      const { imageUrl } = await c.req.json<{ imageUrl: string }>()
      return c.json({ code: 200, msg: `${imageUrl}?style` })
    })
    .get('/client/digitalhuman/share', c => {
      const { invitationCode, name, avatar } = c.var.account
      const invitationUrl = `${site.origin}/#/packageAuth/registerForm/registerForm?invitationCode=${invitationCode}`
      return c.json(ok({ invitationCode, invitationUrl, nickName: name, picUrl: avatar }))
    }),
} satisfies Family
