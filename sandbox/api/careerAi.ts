/*
 * Builds writing help from a user's text: groups of suggested tags, or a one-sentence
 * introduction. Both routes take `content` through `contentOf`, refuse when it holds no text, wait
 * 300 ms and answer from fixed wording around that text.
 */
import { Hono, type Context } from 'hono'
import { fieldsOf, textOf } from '@/core/answer'
import { pause } from '@/platform/pause'
import { tagsIn } from '../items/tags'
import { ok, refuse, type Env, type Family } from '../server'

const contentOf = async (c: Context): Promise<string> => textOf(fieldsOf(await c.req.json()).content)

export default {
  signedIn: new Hono<Env>()
    .post('/client/career/supply-chain-ai/tag-suggestions', async c => {
      const content = await contentOf(c)
      if (!content) return c.json(refuse('请先填写内容'))
      await pause(300)
      return c.json(ok([tagsIn(content), ['诚信经营', '长期合作']]))
    })
    .post('/client/career/supply-chain-ai/introduction', async c => {
      const content = await contentOf(c)
      if (!content) return c.json(refuse('请先填写产品信息'))
      await pause(300)
      // Line breaks become Chinese commas, so "A" and "B" on two lines open the answer as "A，B。".
      return c.json(ok({ introduction: `${content.replaceAll('\n', '，')}。现货供应，质量可靠，欢迎来电洽谈。` }))
    }),
} satisfies Family
