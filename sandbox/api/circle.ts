import { Hono, type Context } from 'hono'
import type { Fields } from '@/core/answer'
import { personNamed } from '../people'
import { ok, refuse, type Call, type Env, type Family } from '../server'
import { withAddresses, type Account } from '../world'

/** What people post in the circle, and the help that they offer or ask for. */
export interface Post extends Fields {
  id: number
  author: Account
  name: string
  /** 0 shown, 2 off the shelf. */
  status: number
}

let lastId = 300
const post = (author: string, name: string, fields: Fields = {}): Post => ({
  id: ++lastId,
  author: personNamed(author).account,
  name,
  status: 0,
  readCount: (lastId * 13) % 900,
  createTime: '2026-12-28 10:20:00',
  ...fields,
})

const picture = (file: string) => ({ thumbnailPath: `/static/items/${file}`, imgPaths: `/static/items/${file}` })

export const posts: Record<'circle' | 'helpother' | 'needhelp', Post[]> = {
  circle: [
    post('林知夏', '参观恒铝的挤压车间，三点收获', { tag: '工厂', ...picture('profiles.webp') }),
    post('周雨桐', '新釉色试烧成功，欢迎来看样', { tag: '新品', ...picture('cups.webp') }),
    post('马俊杰', '冷链旺季怎么排车，聊聊我们的做法', { tag: '经验', ...picture('copper.webp') }),
    post('欧阳文轩', '今年看过的 40 个智能制造项目', { tag: '投资', ...picture('samples.webp') }),
  ],
  helpother: [
    post('林知夏', '可以帮忙对接杭州的跨境服务商', { content: '做过三年独立站，熟悉收款、物流和合规。' }),
    post('何静', '免费提供展位搭建建议', { content: '有图纸就行，当天回复。' }),
  ],
  needhelp: [
    post('林知夏', '求推荐靠谱的检测机构', { content: '新材料样品，需要 CNAS 报告。', urgencyLevel: 2 }),
    post('吴桂芳', '寻找普洱茶的包装设计师', { content: '预算 2 万元以内，下月初要样稿。', urgencyLevel: 1 }),
  ],
}

const rowOf = ({ author, ...fields }: Post) => ({
  ...fields,
  nickName: author.name,
  avatarUrl: author.avatar,
  identityName: author.company,
  createBy: author.id,
})

const shown = (kind: keyof typeof posts) => posts[kind].filter(({ status }) => status === 0)

export function page(c: Context, rows: Post[]) {
  const { pageNum = '1', pageSize = '10' } = c.req.query()
  const from = (Number(pageNum) - 1) * Number(pageSize)
  return c.json(withAddresses(ok(null, { rows: rows.slice(from, from + Number(pageSize)).map(rowOf), total: rows.length })))
}

/** The user's own posts of one kind below `path`, to be listed and removed. */
function own(path: string, kind: keyof typeof posts): Hono<Env> {
  const mine = (c: Call) => posts[kind].filter(({ author }) => author === c.var.account)
  return new Hono<Env>()
    .get(`${path}/list`, c => page(c, mine(c)))
    .post(`${path}/remove`, async c => {
      const { ids } = await c.req.json<{ ids: (string | number)[] }>()
      const gone = mine(c).filter(({ id }) => ids.map(Number).includes(id))
      if (!gone.length) return c.json(refuse('内容不存在'))
      posts[kind] = posts[kind].filter(one => !gone.includes(one))
      return c.json(ok())
    })
    .post(`${path}/updatestatus`, async c => {
      const { id, status } = await c.req.json<Fields>()
      const changed = mine(c).find(one => one.id === Number(id))
      if (!changed) return c.json(refuse('内容不存在'))
      changed.status = Number(status)
      return c.json(ok())
    })
}

export default {
  signedIn: new Hono<Env>()
    .route('/', own('/client/my/noble/circle/item', 'circle'))
    .route('/', own('/client/my/noble/helpother', 'helpother'))
    .route('/', own('/client/my/noble/needhelp', 'needhelp')),
  open: new Hono()
    .get('/client/noble/circle/item/list', c => page(c, shown('circle')))
    .get('/client/noble/helpother/list', c => page(c, shown('helpother')))
    .get('/client/noble/needhelp/list', c => page(c, shown('needhelp'))),
} satisfies Family
