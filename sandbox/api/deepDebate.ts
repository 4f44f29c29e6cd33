import { Hono } from 'hono'
import { rowsOf, textOf, type Fields } from '@/core/answer'
import { cancelDeepDebate, serveDeepDebates, startDeepDebate } from '../agent/deepDebates'
import { ok, refuse, type Env, type Family } from '../server'

export default {
  signedIn: new Hono<Env>()
    .post('/bridge/debate/create', async c => {
      const request = await c.req.json<Fields>()
      const topic = textOf(rowsOf(request.conversationHistory)[0]?.content)
      if (!request.clientId || !topic) return c.json(refuse('缺少辩论话题'))
      return c.json(
        ok({ taskId: startDeepDebate(c.var.account, request, topic), planning: ['生成初始方案', '多轮验证', '形成报告'] }),
      )
    })
    .post('/bridge/debate/:taskId/cancel', c =>
      c.json(cancelDeepDebate(c.var.account, c.req.param('taskId')) ? ok() : refuse('辩论已经结束')),
    ),

  sockets: {
    '/bridge/ws/chatServer/:clientId': (socket, { clientId }, account) => serveDeepDebates(socket, clientId!, account),
  },
} satisfies Family
