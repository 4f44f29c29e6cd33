/*
 * Exposes the agent over HTTP and sockets, handing the work itself to the modules under `agent`.
 * The open control routes find an account by phone and change its network, its pace or send it a
 * push. The signed-in routes confirm, pay for and start generations for the session's own account.
 * Long work is started without waiting, so the answer goes out while it is still running.
 */
import { Hono } from 'hono'
import { GENERATION_KINDS, isDecision } from '@/features/generation/kinds'
import { startAnalysis } from '../agent/analyses'
import { orderReport } from '../agent/companies'
import { setWeather } from '../agent/line'
import { makeWish } from '../agent/makers'
import { payOffer } from '../agent/offers'
import { push, servePushes, type Push } from '../agent/pushes'
import { SAMPLES } from '../agent/samples'
import { runTask, startTask, tasksOf } from '../agent/tasks'
import { serveTurns, setPace, turnsOf } from '../agent/turns'
import { ok, refuse, type Env, type Family } from '../server'
import { accountOfPhone, type Account } from '../world'

/** An account is known by its own id and by that of its client record. */
const isOwn = (account: Account, id: string): boolean => [account.id, account.id + 50_000].map(String).includes(id)

/**
 * Both sockets close with 1008, the WebSocket code for a policy violation, when the id in the path
 * isn't the account's own. The chat socket also admits ids starting with `temp_`; it passes on
 * just the session's account, so the id decides nothing beyond admission.
 */
export default {
  open: new Hono()
    /** Makes the network between a phone and the agent bad, or good again when nothing is given; see `Weather`. */
    .post('/control/agent/weather', async c => {
      // What is left after taking out `phone` is the weather, so a request with the phone alone
      // passes an empty object.
      const { phone, ...weather } = await c.req.json()
      const account = accountOfPhone(phone)
      if (account) setWeather(account, weather)
      return c.json(account ? ok() : refuse('账号不存在'))
    })
    /** Makes the agent write more slowly, or as ever again when no `pieceMs` is given. */
    .post('/control/agent/pace', async c => {
      const { phone, pieceMs } = await c.req.json()
      const account = accountOfPhone(phone)
      if (account) setPace(account, pieceMs)
      return c.json(account ? ok() : refuse('账号不存在'))
    })
    /** Sends a push to a conversation: the sample of its type unless `data` is given. */
    .post('/control/agent/push', async c => {
      // `type` must stand before `data`, whose default reads it. The default applies only when
      // `data` is left out; an explicit null is sent as null.
      const { phone, memoryId, type, data = SAMPLES.find(sample => sample.type === type)?.data, reliable } = await c.req.json()
      const account = accountOfPhone(phone)
      if (account) push(account, String(memoryId), { type, data } satisfies Push, reliable)
      return c.json(account ? ok() : refuse('账号不存在'))
    }),

  signedIn: new Hono<Env>()
    .get('/ai/list', c => {
      // Only the account's own id counts here, not that of its client record.
      if (c.req.query('userId') !== String(c.var.account.id)) return c.json(refuse('无权查看'))
      return c.json(ok(tasksOf(c.var.account)))
    })
    .post('/ai/longconversation/confirm', async c => {
      const { memoryId, fileType } = await c.req.json()
      if (!GENERATION_KINDS.some(({ task }) => task === String(fileType))) return c.json(refuse('缺少类型'))
      return c.json(
        makeWish(c.var.account, String(memoryId)) ? ok(null, { msg: '已提交确认' }) : refuse('需求已过期，请重新描述'),
      )
    })
    .post('/ai/longconversation/generateFile', async c => {
      const { memoryId, type, name, creditCode } = await c.req.json()
      if (!memoryId || !type) return c.json(refuse('缺少会话或类型'))
      // This type is ordered and paid for in one call and skips the offer below.
      if (String(type) === '47') {
        const isPaid = await orderReport(c.var.account, String(memoryId), { name, creditCode })
        return c.json(isPaid ? ok() : refuse('金豆不足，请先充值'))
      }
      // Payment comes before any work, so a refusal here leaves nothing started.
      if (!payOffer(c.var.account, String(memoryId), type)) return c.json(refuse('金豆不足，请先充值'))
      // A wish that is waiting in the conversation is made first; the branches below are for
      // requests without one.
      if (makeWish(c.var.account, String(memoryId), true)) return c.json(ok())
      if (isDecision(String(type))) {
        // The analysis is about the latest question of this same conversation, or an empty text if
        // none was asked.
        const asked = turnsOf(c.var.account).findLast(turn => turn.memoryId === String(memoryId))
        void startAnalysis(c.var.account, String(memoryId), asked?.question ?? '')
        return c.json(ok())
      }
      const kind = GENERATION_KINDS.find(({ service }) => service?.bizType === String(type))
      // A type that matches no service becomes task type 3. An empty name falls back too, first to
      // that of the service and then to 未命名.
      const task = { memoryId: String(memoryId), type: kind?.task ?? '3', name: name || kind?.service?.name || '未命名' }
      return c.json(ok(startTask(c.var.account, task)))
    })
    .put('/ai/longconversation/reGenerate', async c => {
      const { id } = await c.req.json()
      const task = tasksOf(c.var.account).find(known => known.id === String(id))
      if (!task) return c.json(refuse('任务不存在'))
      // A task still in the making is refused, so that two runs don't work on it at once.
      if (task.status === 0) return c.json(refuse('任务正在生成中'))
      void runTask(c.var.account, task)
      return c.json(ok(null, { msg: '已重新开始生成' }))
    }),

  sockets: {
    '/ws/agent/common/:accountId/:sessionId': (socket, { accountId, sessionId }, account) =>
      isOwn(account, accountId!) ? servePushes(socket, sessionId!, account) : socket.close(1008, '无权访问'),
    '/ws/agent/chat/:id': (socket, { id }, account) =>
      isOwn(account, id!) || id!.startsWith('temp_') ? serveTurns(socket, account) : socket.close(1008, '无权访问'),
  },
} satisfies Family
