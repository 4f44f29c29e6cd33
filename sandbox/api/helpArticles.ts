/*
 * Serves a small, fixed help centre: a home page, keyword search, lists by category, single
 * articles, and one opinion per account and article. The rows below are turned into articles with
 * ids once, when the module loads. Lists send only shortened entries; the content goes out with
 * the single article, together with the account's own opinion.
 */
import { Hono } from 'hono'
import { ok, refuse, type Env, type Family } from '../server'
import { perAccount } from '../world'

const CATEGORIES = [
  { id: 1, name: '账号与认证', icon: '' },
  { id: 2, name: '会员与金豆', icon: '' },
  { id: 3, name: '商务发布', icon: '' },
  { id: 4, name: 'AI 对话', icon: '' },
]

/**
 * The category is the id of an entry in CATEGORIES, not its position.
 */
type Row = [category: number, kind: string, title: string, content: string]

const ROWS: Row[] = [
  [
    1,
    '操作指南',
    '怎样完成实名认证？',
    '<p>实名认证后，您可以发布商务信息、创建企业和申请提现。</p><ol><li>打开“我的”，进入设置中的“账号与安全”。</li><li>选择“实名认证”，填写与身份证一致的姓名和号码。</li><li>提交后通常几秒内就有结果。</li></ol>',
  ],
  [1, '操作指南', '换了手机号怎么办？', '<p>在“账号与安全”里修改手机号。旧号码收不到验证码时，请联系在线客服核对身份。</p>'],
  [
    2,
    '计费说明',
    '金豆可以用来做什么？',
    '<p>金豆用于 AI 生成文档、图片和视频，也可以购买企业信用报告。</p><table><tr><th>用途</th><th>金豆</th></tr><tr><td>AI文档</td><td>12</td></tr><tr><td>AI图片</td><td>2.5</td></tr><tr><td>企业信用报告</td><td>68</td></tr></table>',
  ],
  [2, '计费说明', '会员到期后，没用完的额度还在吗？', '<p>标准额度按周期清零，单独购买的补充用量在有效期内一直可用。</p>'],
  [3, '常见问题', '发布的信息多久能审核通过？', '<p>一般在 30 分钟内完成。资料不完整时会收到系统通知，补充后重新提交即可。</p>'],
  [3, '常见问题', '可以修改已经发布的信息吗？', '<p>可以。在“我的发布”里打开这条信息，选择“编辑”。</p>'],
  [4, '常见问题', 'AI 的回答可以导出吗？', '<p>可以。在回答下方选择导出，支持 Word 和 PDF。</p>'],
]

/**
 * Ids follow from the position, here 100 to 106. A row put in the middle shifts the ids after it,
 * and opinions are stored under those ids, so new rows belong at the end.
 */
const ARTICLES = ROWS.map(([category, contentTypeName, title, content], i) => ({
  id: 100 + i,
  category,
  contentTypeName,
  title,
  content,
}))
const summaryOf = ({ id, title }: (typeof ARTICLES)[number]) => ({ id, title })

/** Whether an article has helped, by its id. */
const opinionsOf = perAccount(() => new Map<number, boolean>())

/**
 * The home page features the articles at even positions, which are 100, 102, 104 and 106.
 */
export default {
  signedIn: new Hono<Env>()
    .get('/client/help/home', c =>
      c.json(ok({ hotArticles: ARTICLES.filter((_, i) => i % 2 === 0).map(summaryOf), categories: CATEGORIES })),
    )
    .get('/client/help/search', c => {
      // The defaults apply only to missing parameters. A limit that is no number becomes NaN,
      // which slice takes as 0, so nothing is returned.
      const { keyword = '', limit = '20' } = c.req.query()
      // The match is case-sensitive and covers the markup too: "table" finds the article that
      // contains a table.
      const found = ARTICLES.filter(({ title, content }) => `${title}${content}`.includes(keyword))
      return c.json(ok(found.slice(0, Number(limit)).map(summaryOf)))
    })
    .get('/client/help/articles', c =>
      c.json(
        ok(
          ARTICLES.filter(({ category }) => String(category) === c.req.query('categoryId')).map(article => ({
            ...summaryOf(article),
            contentTypeName: article.contentTypeName,
          })),
        ),
      ),
    )
    .get('/client/help/articles/:id', c => {
      const article = ARTICLES.find(({ id }) => String(id) === c.req.param('id'))
      if (!article) return c.json(refuse('文章不存在'))
      // With no opinion yet, helpful is undefined and so drops out of the JSON; true and false
      // both mean that the account has answered.
      return c.json(ok({ ...article, helpful: opinionsOf(c.var.account).get(article.id) }))
    })
    .post('/client/help/articles/:id/feedback', c => {
      const opinions = opinionsOf(c.var.account)
      const id = Number(c.req.param('id'))
      const { helpful, remark = '' } = c.req.query()
      // Only the literal texts "true" and "false" pass, so the comparison that stores the opinion
      // can't take some other word for a no.
      if (!ARTICLES.some(article => article.id === id) || !['true', 'false'].includes(helpful ?? ''))
        return c.json(refuse('反馈有误'))
      // Asks has rather than get, because a stored false is an answer as well.
      if (opinions.has(id)) return c.json(refuse('您已经反馈过了'))
      if (remark.length > 500) return c.json(refuse('补充说明不能超过500字'))
      opinions.set(id, helpful === 'true')
      return c.json(ok())
    }),
} satisfies Family
