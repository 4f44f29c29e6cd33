/*
 * Serves the comments under business items, and takes in reports about content of several kinds.
 * At load every item gets the same five questions from `SAID`, some with a reply by its publisher,
 * in the one `comments` store that the routes later read and change. Reading works without an
 * account, while writing, deleting and reporting act for `c.var.account`. A report may also block
 * the author of what was reported before it is added to the account's own list.
 */
import { Hono } from 'hono'
import { REPORT_TYPES } from '@/api/reports'
import { fieldsOf, numberOf, textOf, type Fields } from '@/core/answer'
import { findMember } from '../chat/members'
import { createComments, type Comment } from '../comments'
import { countOf, has, items } from '../items/items'
import { people } from '../people'
import { postOf } from '../posts'
import { ok, pageOf, refuse, type Env, type Family } from '../server'
import { block } from './relations'
import { perAccount, accountOfToken, DAY, timeText, withAddresses, type Account } from '../world'

const comments = createComments(800)

const SAID = [
  ['请问可以先寄样品吗？', '可以，留个地址，明天发出。'],
  ['起订量能不能再低一些，我们是第一次合作。', '首单减半，聊一聊详谈。'],
  ['上个月刚合作过，交货很准时。'],
  ['能开 13% 的专票吗？', '可以。'],
  ['已收藏，下周带同事过去看看。'],
] as const
for (const [i, item] of items.entries()) {
  for (const [j, [question, reply]] of SAID.entries()) {
    // The offset moves by one per item, so item 0 takes people 2 to 6 and item 1 people 3 to 7;
    // the remainder wraps round when the list is shorter.
    const author = people[(i + j + 2) % people.length]!.account
    // Times count back from load. With five entries the first question is 6 days old and its reply
    // 5, so a reply is dated one day after its question.
    const { id } = comments.add(item.id, author, question, { time: timeText(Date.now() - (SAID.length - j + 1) * DAY) })
    if (reply)
      comments.add(item.id, item.publisher, reply, { parentId: id, time: timeText(Date.now() - (SAID.length - j) * DAY) })
  }
}

const personOf = ({ id, name, avatar }: Account) => ({ userId: id, nickName: name, avatar })

/**
 * Likes on a comment are keyed by item id plus comment id. The item's own marks use 0 in place of
 * the comment id, which keeps the two apart.
 */
const rowOf = (comment: Comment, account?: Account) => ({
  id: comment.id,
  content: comment.content,
  createTime: comment.time,
  likeCount: countOf(comment.sourceId, comment.id, 0),
  havingLike: has(account, comment.sourceId, comment.id, 0),
  userInfo: personOf(comment.author),
  replyUserInfo: comment.answered && personOf(comment.answered),
})

/** Who has written what is reported. */
function reportedAuthor({ itemtype, id, toAccount }: Fields): Account | undefined {
  // A chat message is traced by `toAccount`, not by `id`. Any type not named here is looked up as
  // a comment id, and an id that finds nothing gives undefined.
  if (itemtype === REPORT_TYPES.chatMessage) return findMember(toAccount)?.account
  if (itemtype === REPORT_TYPES.careerItem) return items.find(item => item.id === Number(id))?.publisher
  if (itemtype === REPORT_TYPES.circlePost) return postOf('circle', id)?.author
  if (itemtype === REPORT_TYPES.helpOffer) return postOf('helpother', id)?.author
  if (itemtype === REPORT_TYPES.helpRequest) return postOf('needhelp', id)?.author
  return comments.find(id)?.author
}

const reportsOf = perAccount((): Fields[] => [])

export default {
  open: new Hono().get('/client/career/comments/pageData', c => {
    const { sourceId, parentId, pageNum, pageSize } = c.req.query()
    const found = comments.on(sourceId, numberOf(parentId))
    // Open routes have no `c.var.account`, so the reader comes from the token header and may be
    // undefined.
    const account = accountOfToken(c.req.header('satoken') ?? '')
    const rows = pageOf(found, pageNum, pageSize).map(comment => rowOf(comment, account))
    return c.json(withAddresses({ code: 0, msg: '操作成功', rows, total: found.length }))
  }),

  signedIn: new Hono<Env>()
    // The app has no list of what somebody has reported.
    .get('/control/reports', c => c.json(ok(reportsOf(c.var.account))))
    .post('/client/career/comments/', async c => {
      const { sourceId, content, parentId, replyUserId } = await c.req.json<Fields>()
      const item = items.find(({ id }) => id === Number(sourceId))
      if (!item || !textOf(content)) return c.json(refuse('评论内容不能为空'))
      // A parent that can't be found turns into 0, which stores the text as a comment on the item
      // itself.
      comments.add(item.id, c.var.account, textOf(content), {
        parentId: comments.find(parentId)?.id ?? 0,
        answered: replyUserId ? people.find(({ account }) => account.id === Number(replyUserId))?.account : undefined,
      })
      return c.json({ code: 0, msg: '操作成功' })
    })
    .delete('/client/career/comments/:id', c => {
      if (!comments.remove(c.req.param('id'), c.var.account)) return c.json(refuse('只能删除自己的评论'))
      return c.json(ok())
    })
    .post('/client/noble/circle/comment/report', async c => {
      const report = fieldsOf(await c.req.json())
      // Blocking needs no reason, but only the number 1 counts as a wish to block; the string "1"
      // does not.
      if (!textOf(report.msg1) && report.isblacklist !== 1) return c.json(refuse('请选择举报原因'))
      const author = reportedAuthor(report)
      // An author who can't be found only skips the block. The report is still kept.
      if (report.isblacklist === 1 && author) block(c.var.account, author)
      reportsOf(c.var.account).push(report)
      return c.json(ok())
    }),
} satisfies Family
