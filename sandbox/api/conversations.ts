/*
 * Looks after an account's past conversations with the assistant: listing, reopening, renaming,
 * deleting, rating answers and exporting them as documents. The conversations themselves are in
 * `talksOf`, whose array the routes change in place, while ratings are kept here in `feedbacks`,
 * by account, `memoryId` and place. Exports go through `documentFor`, which stores the finished
 * file and answers with its address. Each lookup starts from the signed-in account, so an id
 * belonging to somebody else is not found.
 */
import { Hono } from 'hono'
import { fieldsOf, textOf } from '@/core/answer'
import { talksOf } from '../agent/talks'
import { tasksOf } from '../agent/tasks'
import { pdfOf, wordOf } from '../documents'
import { ok, refuse, type Call, type Env, type Family } from '../server'
import { site, withAddresses, type Account } from '../world'
import { keepFile } from './storage'

/** What users think of answers, by conversation and place. */
const feedbacks = new Map<Account, Map<string, Map<number, number>>>()
/**
 * Both inner maps are made on first use, even when only reading, so callers always get a map they
 * can write to.
 */
const feedbacksOf = (account: Account, memoryId: string): Map<number, number> => {
  const own = getOrAdd(feedbacks, account, () => new Map<string, Map<number, number>>())
  return getOrAdd(own, memoryId, () => new Map<number, number>())
}
/**
 * Presence is tested with `has`, so a stored value that is falsy is not made again. `make` runs
 * only for a missing key, which is why the final `get` can't miss.
 */
function getOrAdd<K, V>(map: Map<K, V>, key: K, make: () => V): V {
  if (!map.has(key)) map.set(key, make())
  return map.get(key)!
}

/**
 * Returns a handler, so Word and PDF differ only in ending and converter. `await` accepts both
 * plain bytes and a promise of them. The address travels in `msg`, not in the data.
 */
const documentFor = (name: string, bytesOf: (text: string) => Uint8Array<ArrayBuffer> | Promise<Uint8Array<ArrayBuffer>>) =>
  async function (c: Call) {
    const { talkId, talkName, talk } = await c.req.json()
    if (!talkId || !talk) return c.json(refuse('没有可以导出的内容'))
    const url = keepFile(`${talkName}${name}`, await bytesOf(talk))
    return c.json(ok(null, { msg: `${site.api}${url}` }))
  }

/**
 * In the conversation list, `toSorted` works on a copy, so the stored order stays as it is.
 * `contents` is left out to keep the answer small; the client gets the first 60 characters of the
 * last message instead.
 */
export default {
  signedIn: new Hono<Env>()
    .get('/ai/conversation-log/list', c =>
      c.json(
        ok(
          talksOf(c.var.account)
            .toSorted((a, b) => b.time - a.time)
            .map(({ contents, ...talk }) => ({ ...talk, lastContent: contents.at(-1)?.content.slice(0, 60) ?? '' })),
        ),
      ),
    )
    .get('/ai/conversation-log/historySession', c => {
      const talk = talksOf(c.var.account).find(({ id }) => id === c.req.query('id'))
      return c.json(talk ? ok(withAddresses(talk)) : refuse('会话不存在或已删除'))
    })
    .get('/ai/conversation-log/executeTaskHistorySession', c => {
      const task = tasksOf(c.var.account).find(({ id }) => id === c.req.query('taskId'))
      // A task knows its conversation by `memoryId`, not by the conversation's id, so this takes
      // two lookups. An unknown task ends in the same refusal as a missing conversation.
      const talk = task && talksOf(c.var.account).find(({ memoryId }) => memoryId === task.memoryId)
      return c.json(talk ? ok(withAddresses(talk)) : refuse('会话不存在或已删除'))
    })
    .get('/ai/conversation-log/feedbacks', c => {
      const given = feedbacksOf(c.var.account, c.req.query('memoryId') ?? '')
      return c.json(ok([...given].map(([displayIndex, feedbackType]) => ({ displayIndex, feedbackType }))))
    })
    .post('/ai/conversation-log/feedback', async c => {
      const { memoryId, displayIndex, feedbackType } = await c.req.json()
      // Written as `!(displayIndex > 0)` because a missing value or NaN fails every comparison;
      // `displayIndex <= 0` would let them through.
      if (!memoryId || !(displayIndex > 0) || ![1, 0, -1].includes(feedbackType)) return c.json(refuse('参数有误'))
      // A second rating for the same place replaces the first. A rating of 0 is stored as well and
      // appears in the list of feedbacks.
      feedbacksOf(c.var.account, memoryId).set(displayIndex, feedbackType)
      return c.json(ok(null, { msg: '感谢您的反馈' }))
    })
    .post('/ai/talk/save2Word', documentFor('.docx', wordOf))
    .post('/ai/talk/save2pdf', documentFor('.pdf', pdfOf))
    .post('/api/share/chat', async c => {
      const { title, messages } = await c.req.json()
      if (!title || !messages?.length) return c.json(refuse('没有可以分享的内容'))
      return c.json(ok(null, { url: `${site.origin}/#/?share=${Date.now()}` }))
    })
    .put('/ai/conversation-log/rename', async c => {
      const { id, name } = await c.req.json()
      const talk = talksOf(c.var.account).find(known => known.id === String(id))
      if (!talk) return c.json(refuse('会话不存在或已删除'))
      if (!textOf(name)) return c.json(refuse('名称不能为空'))
      // Longer names are cut to 50 characters, not refused.
      talk.title = textOf(name).slice(0, 50)
      return c.json(ok(null, { msg: '重命名成功' }))
    })
    .delete('/ai/conversation-log/deletes', async c => {
      const ids: unknown = await c.req.json()
      const talks = talksOf(c.var.account)
      // One unknown id refuses the whole request before anything is removed. An empty list passes
      // and deletes nothing.
      if (!Array.isArray(ids) || !ids.every(id => talks.some(talk => talk.id === String(id))))
        return c.json(refuse('会话不存在或已删除'))
      for (const id of ids)
        talks.splice(
          talks.findIndex(talk => talk.id === String(id)),
          1,
        )
      return c.json(ok(null, { msg: '删除成功' }))
    })
    .post('/ai/longconversation/save', async c => {
      const { questions, memoryId } = await c.req.json()
      if (!Array.isArray(questions) || !questions.length || !memoryId) return c.json(refuse('请先填写补充描述'))
      // Questions left blank are not counted: three with one blank give "这 2 点" and two values in
      // the sentence.
      const answered = questions.map(fieldsOf).filter(({ value }) => textOf(value))
      return c.json(ok(`收到。我会按这 ${answered.length} 点来准备：${answered.map(({ value }) => textOf(value)).join('、')}。`))
    })
    .post('/heartbeat/reminders/inspect-message', async c => {
      const { userId, text, role } = await c.req.json()
      // The account id must arrive as a string; the same id sent as a number is refused.
      return c.json(userId === String(c.var.account.id) && text && role === 'user' ? ok() : refuse('参数有误'))
    }),
} satisfies Family
