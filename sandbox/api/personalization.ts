import { Hono } from 'hono'
import type { Fields } from '@/core/answer'
import { ok, refuse, type Env, type Family } from '../server'
import { perAccount } from '../world'

/** What the AI knows of a person, and how its agent looks to them. */
const settingsOf = perAccount(() => ({ persona: { aiImg: '', aiName: '' }, set: {} as Fields, push: {} as Fields }))

const paths = new Hono<Env>()
  .get('/ai/setting/getAIPersonalDate', c => c.json(ok(settingsOf(c.var.account).persona)))
  .post('/ai/setting/UpdateAiAvatar', async c => {
    settingsOf(c.var.account).persona.aiImg = String((await c.req.parseBody()).pa)
    return c.json(ok())
  })
  .post('/ai/setting/updateAiName', async c => {
    const name = String((await c.req.parseBody()).aiName)
    if (!/^[\u4e00-\u9fa5]{1,10}$/.test(name)) return c.json(refuse('昵称只支持1-10个汉字'))
    settingsOf(c.var.account).persona.aiName = name
    return c.json(ok())
  })

for (const [path, part] of [
  ['userPersonalizationSet', 'set'],
  ['userPersonalizationSetPush', 'push'],
] as const) {
  paths.get(`/personalization/${path}/get`, c => c.json(ok(settingsOf(c.var.account)[part])))
  for (const change of ['create', 'update']) {
    paths.post(`/personalization/${path}/${change}`, async c => {
      const settings = settingsOf(c.var.account)
      const exists = Object.keys(settings[part]).length > 0
      if (exists !== (change === 'update')) return c.json(refuse(exists ? '记录已存在' : '记录不存在'))
      settings[part] = { ...settings[part], ...(await c.req.json<Fields>()) }
      return c.json(ok())
    })
  }
}

export default { signedIn: paths } satisfies Family
