import { Hono } from 'hono'
import { fieldsOf, textOf } from '@/core/answer'
import { talksOf } from '../agent/talks'
import { tasksOf } from '../agent/tasks'
import { ok, refuse, type Env, type Family } from '../server'
import { withAddresses } from '../world'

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
      const talk = task && talksOf(c.var.account).find(({ memoryId }) => memoryId === task.memoryId)
      return c.json(talk ? ok(withAddresses(talk)) : refuse('会话不存在或已删除'))
    })
    .put('/ai/conversation-log/rename', async c => {
      const { id, name } = await c.req.json()
      const talk = talksOf(c.var.account).find(known => known.id === String(id))
      if (!talk) return c.json(refuse('会话不存在或已删除'))
      if (!textOf(name)) return c.json(refuse('名称不能为空'))
      talk.title = textOf(name).slice(0, 50)
      return c.json(ok(null, { msg: '重命名成功' }))
    })
    .delete('/ai/conversation-log/deletes', async c => {
      const ids: unknown = await c.req.json()
      const talks = talksOf(c.var.account)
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
      const answered = questions.map(fieldsOf).filter(({ value }) => textOf(value))
      return c.json(ok(`收到。我会按这 ${answered.length} 点来准备：${answered.map(({ value }) => textOf(value)).join('、')}。`))
    })
    .post('/heartbeat/reminders/inspect-message', async c => {
      const { userId, text, role } = await c.req.json()
      return c.json(userId === String(c.var.account.id) && text && role === 'user' ? ok() : refuse('参数有误'))
    }),
} satisfies Family
