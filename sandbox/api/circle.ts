/*
 * Runs the circle: posts, comments with one level of replies, and marks such as likes on either.
 * At load every circle post gets three comments, the second with two replies. Handlers such as
 * `item`, `commentPage`, `comment` and `mark` are shared by several paths, and those also
 * reachable without an account find the reader through the token. Posts come from `../posts`,
 * comments from the store made here, and marks from the same counters that business items use.
 */
import { Hono, type Context } from 'hono'
import { fieldsOf, numberOf, textOf, type Fields } from '@/core/answer'
import { INTERACTIONS } from '@/api/careerItems'
import { createComments, type Comment } from '../comments'
import { countOf, has, interact } from '../items/items'
import { people } from '../people'
import { addPost, own, page, postOf, posts, rowOf, shown } from '../posts'
import { ok, pageOf, refuse, type Call, type Env, type Family } from '../server'
import { accountOfToken, DAY, timeText, withAddresses, type Account } from '../world'

const comments = createComments(20_000)

const SAID = ['写得很实在，收藏了。', '请问方便组织大家一起去看看吗？', '第二点深有体会。']
for (const [i, post] of posts.circle.entries()) {
  for (const [j, content] of SAID.entries()) {
    // Post 0 takes people 3, 4 and 5, post 1 people 5, 6 and 7, wrapping round at the end of the
    // list.
    const author = people[(i * 2 + j + 3) % people.length]!.account
    const { id } = comments.add(post.id, author, content, { time: timeText(Date.now() - (SAID.length - j) * DAY) })
    // Only the middle comment, a question, goes on to get replies. It is 2 days old, and the
    // replies follow 8 and 6 hours before load, so the thread reads in order.
    if (j !== 1) continue
    const reply = { parentId: id, answered: author, time: timeText(Date.now() - DAY / 3) }
    comments.add(post.id, post.author, '可以，下个月定时间，到时在这里说。', reply)
    // There is no wrap-around here, so `people` must have at least eight more entries than there
    // are circle posts.
    comments.add(post.id, people[i + 8]!.account, '算我一个。', { ...reply, time: timeText(Date.now() - DAY / 4) })
  }
}

const readerOf = (c: Context) => accountOfToken(c.req.header('satoken') ?? '')

/**
 * Every name in `INTERACTIONS` needs an entry here, because `marksOf` uses the result as a key; a
 * missing one would produce a key called "undefined".
 */
const markNames = { like: 'isLike', dislike: 'isDislike', collect: 'isCollect', share: 'isShare' } as const

/** What everybody did with a post, and what the reader did. */
const marksOf = (id: number, reader?: Account): Fields =>
  Object.fromEntries(
    Object.entries(INTERACTIONS).flatMap(([name, type]) => [
      [`${name}Count`, countOf(id, 0, type)],
      [markNames[name as keyof typeof markNames], has(reader, id, 0, type) ? 1 : 0],
    ]),
  )

/**
 * Likes are kept under the comment's own id with 0 as parent, exactly as for posts, so comment ids
 * and post ids must not overlap. The function calls itself for the replies, which come in the
 * reverse of the store's order; `toReversed` makes a copy and leaves the source array alone.
 */
const commentRow = (comment: Comment, reader?: Account): Fields => ({
  id: comment.id,
  sourceId: comment.sourceId,
  parentId: comment.parentId,
  content: comment.content,
  createTime: comment.time,
  interactivenume: countOf(comment.id, 0, INTERACTIONS.like),
  isLike: has(reader, comment.id, 0, INTERACTIONS.like),
  userId: comment.author.id,
  nickName: comment.author.name,
  avatar: comment.author.avatar,
  replyUserName: comment.answered?.name,
  children: comments
    .on(comment.sourceId, comment.id)
    .toReversed()
    .map(reply => commentRow(reply, reader)),
})

function commentPage(c: Context) {
  const { id, pageNum, pageSize } = c.req.query()
  const found = comments.on(id)
  const rows = pageOf(found, pageNum, pageSize).map(comment => commentRow(comment, readerOf(c)))
  return c.json(withAddresses({ code: 0, msg: '操作成功', rows, total: found.length }))
}

function item(c: Context) {
  const post = postOf('circle', c.req.param('id'))
  const reader = readerOf(c)
  // A post with a non-zero status is shown to its author only. Everybody else, including a reader
  // without an account, gets the same answer as for a post that doesn't exist.
  if (!post || (post.status && post.author !== reader)) return c.json(refuse('内容不存在或已下架'))
  return c.json(withAddresses(ok({ ...rowOf(post), ...marksOf(post.id, reader) })))
}

async function comment(c: Call) {
  const { sourceId, content, parentId, replyUserId } = await c.req.json<Fields>()
  const post = postOf('circle', sourceId)
  const parent = comments.find(parentId)
  if (!post || !textOf(content)) return c.json(refuse('评论内容不能为空'))
  // Replies go one level deep: the parent must exist, belong to this post and have no parent
  // itself. Answering a reply is done with the id of the top comment plus `replyUserId`; the id of
  // the reply as `parentId` is refused. A `parentId` of 0 skips the check.
  if (numberOf(parentId) && (parent?.sourceId !== post.id || parent.parentId)) return c.json(refuse('评论已被删除'))
  // Without a known `replyUserId` the reply is addressed to the author of the parent, and a
  // comment directly on the post to nobody.
  const answered = people.find(({ account }) => account.id === numberOf(replyUserId))?.account ?? parent?.author
  const added = comments.add(post.id, c.var.account, textOf(content), { parentId: parent?.id ?? 0, answered })
  return c.json({ code: 0, msg: '操作成功', data: commentRow(added) })
}

async function mark(c: Call) {
  const { sourceId, type } = await c.req.json<Fields>()
  // The id may be that of a post or a comment, and posts are tried first.
  const isKnown = postOf('circle', sourceId) ?? comments.find(sourceId)
  // `includes` compares without converting, so a number sent as a string does not match a numeric
  // type.
  if (!isKnown || !Object.values<unknown>(INTERACTIONS).includes(type)) return c.json(refuse('内容不存在'))
  interact(c.var.account, Number(sourceId), 0, Number(type))
  return c.json({ code: 0, msg: '操作成功' })
}

/**
 * Only these three fields are taken from a draft. An edit copies the result onto the stored post,
 * so an id, author or status sent along never reaches it.
 */
const contentOf = ({ name, imgPaths, thumbnailPath }: Fields) => ({ name: textOf(name), imgPaths, thumbnailPath })
/**
 * Text or pictures alone are enough for a post.
 */
const isEmpty = ({ name, imgPaths }: Fields) => !textOf(name) && !textOf(imgPaths)

export default {
  signedIn: new Hono<Env>()
    .route('/', own('/client/my/noble/circle/item', 'circle'))
    .post('/client/noble/circle/item/add', async c => {
      const draft = fieldsOf(await c.req.json())
      if (isEmpty(draft)) return c.json(refuse('内容不能为空'))
      addPost('circle', c.var.account, contentOf(draft))
      return c.json(ok())
    })
    .post('/client/my/noble/circle/item/edit', async c => {
      const draft = fieldsOf(await c.req.json())
      const post = postOf('circle', draft.id)
      // This covers an unknown id as well, since undefined is not the account.
      if (post?.author !== c.var.account) return c.json(refuse('内容不存在'))
      if (isEmpty(draft)) return c.json(refuse('内容不能为空'))
      Object.assign(post, contentOf(draft))
      return c.json(ok())
    })
    .get('/client/my/noble/circle/item/:id', item)
    .get('/client/my/noble/circle/comment/list', commentPage)
    .post('/client/my/noble/circle/comment/add', comment)
    .post('/client/noble/circle/comment/add', comment)
    .post('/client/my/noble/circle/interactive/add', mark)
    .post('/client/noble/circle/interactive/add', mark)
    .post('/client/noble/circle/comment/delete', async c => {
      const { id } = await c.req.json<Fields>()
      if (!comments.remove(id, c.var.account)) return c.json(refuse('只能删除自己的评论'))
      return c.json(ok())
    }),
  open: new Hono()
    .get('/client/noble/circle/item/list', c => page(c, shown('circle')))
    .get('/client/noble/circle/item/:id', item)
    .get('/client/noble/circle/comment/list', commentPage),
} satisfies Family
