import { Hono } from 'hono'
import { fieldsOf, textOf } from '@/core/answer'
import { HELP_CATEGORIES, HELP_URGENCY_LEVELS } from '@/features/circle/help'
import { addPost, own, page, postOf, rowOf, shown } from '../posts'
import { ok, refuse, type Env, type Family } from '../server'
import { withAddresses } from '../world'

/** The help that people offer and ask for. */
const KINDS = ['helpother', 'needhelp'] as const

const signedIn = new Hono<Env>()
const open = new Hono()

for (const kind of KINDS) {
  signedIn.route('/', own(`/client/my/noble/${kind}`, kind)).post(`/client/noble/${kind}/add`, async c => {
    const help = fieldsOf(await c.req.json())
    const { name, content, itemType, feeDescription, urgencyLevel } = help
    const isComplete = textOf(name) && textOf(content) && HELP_CATEGORIES.some(category => category === itemType)
    if (!isComplete || !HELP_URGENCY_LEVELS[Number(urgencyLevel)]) return c.json(refuse('内容不完整'))
    addPost(kind, c.var.account, { name, content, itemType, feeDescription, urgencyLevel })
    return c.json(ok())
  })
  open
    .get(`/client/noble/${kind}/list`, c => page(c, shown(kind)))
    .get(`/client/noble/${kind}/:id`, c => {
      const help = postOf(kind, c.req.param('id'))
      return c.json(help ? withAddresses(ok(rowOf(help))) : refuse('内容不存在'))
    })
}

export default { signedIn, open } satisfies Family
