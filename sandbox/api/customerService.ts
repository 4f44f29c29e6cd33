import { Hono } from 'hono'
import type { WebSocket } from 'ws'
import { fieldsOf, parseJson, textOf } from '@/core/answer'
import { ok, refuse, type Env, type Family } from '../server'
import { DAY, demoAccount, perAccount, timeText, type Account } from '../world'

const [USER, SERVICE] = [1, 2]

interface Message {
  id: number
  createTime: string
  senderType: number
  /** JSON, as all that is said here. */
  content: string
}

let lastId = 5000
const message = (senderType: number, text: string, moment = Date.now()): Message => ({
  id: ++lastId,
  createTime: timeText(moment),
  senderType,
  content: JSON.stringify({ text }),
})

const chatOf = perAccount(account => {
  const yesterday = Date.now() - DAY
  return {
    phones: new Set<WebSocket>(),
    messages:
      account === demoAccount
        ? [
            message(USER, '你好，发票开错抬头了，可以重开吗？', yesterday),
            message(SERVICE, '<p>您好，可以的。<br/>请把正确的抬头和税号发给我们，1 个工作日内重开。</p>', yesterday + 90_000),
            message(USER, '好的，谢谢', yesterday + 150_000),
          ]
        : [],
  }
})

function say(account: Account, senderType: number, text: string): void {
  const { messages, phones } = chatOf(account)
  const said = message(senderType, text)
  messages.push(said)
  for (const phone of phones) phone.send(JSON.stringify({ type: 'kefu_message_type', content: JSON.stringify(said) }))
}

const REPLY_MS = 800

export default {
  signedIn: new Hono<Env>()
    .get('/promotion/kefu-message/list', c => {
      const { limit = '20', createTime = '~' } = c.req.query()
      const before = chatOf(c.var.account).messages.filter(said => said.createTime <= createTime)
      return c.json(ok(before.slice(-Number(limit)).toReversed()))
    })
    .post('/promotion/kefu-message/send', async c => {
      const { contentType, content } = await c.req.json()
      const text = textOf(fieldsOf(parseJson(textOf(content))).text)
      if (contentType !== 1 || !text) return c.json(refuse('消息内容不能为空'))
      const { account } = c.var
      say(account, USER, text)
      setTimeout(() => say(account, SERVICE, '您好，已经收到您的问题，客服马上为您处理。'), REPLY_MS)
      return c.json(ok())
    }),
  sockets: {
    '/infra/ws': (socket, _, account) => {
      const { phones } = chatOf(account)
      phones.add(socket)
      socket.on('close', () => phones.delete(socket))
    },
  },
} satisfies Family
