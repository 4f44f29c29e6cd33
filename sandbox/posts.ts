import { Hono, type Context } from 'hono'
import { INTERACTIONS } from '@/api/careerItems'
import type { Fields } from '@/core/answer'
import { scoresOf } from './api/socialProfiles'
import { commentCounts, countOf } from './items/items'
import { personNamed } from './people'
import { ok, pageOf, refuse, type Call, type Env } from './server'
import { timeText, withAddresses, type Account } from './world'

/** What people post in the circle, and the help that they offer or ask for. */
interface Post extends Fields {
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

const pictures = (...files: string[]) => {
  const paths = files.map(file => `/static/items/${file}`)
  return { thumbnailPath: paths[0], imgPaths: paths.join() }
}

const VISIT =
  '参观恒铝的挤压车间，三点收获：模具按使用次数保养，不等坏了再修；每根料都带炉号，出了问题半小时能查到人；班组长每天早会只讲三件事，讲完就散。下个月想组织几位同行再去一次，有兴趣的留言。'

export const posts: Record<'circle' | 'helpother' | 'needhelp', Post[]> = {
  circle: [
    post('林知夏', VISIT, { tag: '工厂', ...pictures('profiles.webp', 'copper.webp') }),
    post('周雨桐', '新釉色试烧成功，欢迎来看样', { tag: '新品', ...pictures('cups.webp') }),
    post('马俊杰', '冷链旺季怎么排车，聊聊我们的做法', { tag: '经验', ...pictures('copper.webp') }),
    post('欧阳文轩', '今年看过的 40 个智能制造项目', { tag: '投资', ...pictures('samples.webp') }),
  ],
  helpother: [
    post('林知夏', '可以帮忙对接杭州的跨境服务商', {
      content: '做过三年独立站，熟悉收款、物流和合规。',
      itemType: '市场',
      feeDescription: '首次免费，之后每次 500 元',
    }),
    post('何静', '免费提供展位搭建建议', { content: '有图纸就行，当天回复。', itemType: '其他', feeDescription: '免费' }),
  ],
  needhelp: [
    post('林知夏', '求推荐靠谱的检测机构', { content: '新材料样品，需要 CNAS 报告。', itemType: '科技', urgencyLevel: 2 }),
    post('吴桂芳', '寻找普洱茶的包装设计师', {
      content: '预算 2 万元以内，下月初要样稿。',
      itemType: '市场',
      urgencyLevel: 1,
      feeDescription: '1000元',
    }),
  ],
}

export const rowOf = ({ author, ...fields }: Post) => ({
  ...fields,
  likeCount: countOf(fields.id, 0, INTERACTIONS.like),
  commentCount: commentCounts.get(fields.id) ?? 0,
  userId: author.id,
  username: author.phone,
  nickName: author.name,
  avatarUrl: author.avatar,
  identityName: author.company,
  createBy: author.id,
  reputationTotal: scoresOf(author).reputationValue,
  strengthTotal: scoresOf(author).strengthValue,
})

/** What is new has been seen by nobody, and so counts from here. */
lastId = 60_000

/** The newest stands first. */
export function addPost(kind: keyof typeof posts, author: Account, fields: Fields): void {
  const { name = '', ...rest } = fields
  posts[kind].unshift({ ...rest, id: ++lastId, author, name: String(name), status: 0, readCount: 0, createTime: timeText() })
}

export const postOf = (kind: keyof typeof posts, id: unknown) => posts[kind].find(one => one.id === Number(id))

export const shown = (kind: keyof typeof posts) => posts[kind].filter(({ status }) => status === 0)

export function page(c: Context, rows: Post[]) {
  const { pageNum, pageSize } = c.req.query()
  return c.json(withAddresses(ok(null, { rows: pageOf(rows, pageNum, pageSize).map(rowOf), total: rows.length })))
}

/** The user's own posts of one kind below `path`, to be listed and removed. */
export function own(path: string, kind: keyof typeof posts): Hono<Env> {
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
