import { Hono, type Context } from 'hono'
import { fieldsOf, textOf } from '@/core/answer'
import { pause } from '@/platform/pause'
import { ok, refuse, type Env, type Family } from '../server'

const contentOf = async (c: Context): Promise<string> => textOf(fieldsOf(await c.req.json()).content)

/** Words of the text that are worth a tag. */
const TAGS = ['铝型材', '融资', '智能制造', '招商', '培训', '会展', '采购', '合伙', '咨询', '设备', '新材料']

export default {
  signedIn: new Hono<Env>()
    .post('/client/career/supply-chain-ai/tag-suggestions', async c => {
      const content = await contentOf(c)
      if (!content) return c.json(refuse('请先填写内容'))
      await pause(300)
      return c.json(ok([TAGS.filter(tag => content.includes(tag)), ['诚信经营', '长期合作']]))
    })
    .post('/client/career/supply-chain-ai/introduction', async c => {
      const content = await contentOf(c)
      if (!content) return c.json(refuse('请先填写产品信息'))
      await pause(300)
      return c.json(ok({ introduction: `${content.replaceAll('\n', '，')}。现货供应，质量可靠，欢迎来电洽谈。` }))
    }),
} satisfies Family
