/*
 * Plays a scripted debate to a client over a socket. Creating one answers at once with a task id,
 * and `debate` then sends the frames of `course` one by one to the socket registered under the
 * request's `clientId`. The sockets and the running tasks are kept per account. Cancelling only
 * takes the id out of `running`, which the loop notices before its next frame.
 */
import { randomUUID } from 'node:crypto'
import { Hono } from 'hono'
import type { WebSocket } from 'ws'
import { fieldsOf, listOf, textOf, type Fields } from '@/core/answer'
import { pause } from '@/platform/pause'
import { ok, refuse, type Env, type Family } from '../server'
import { perAccount, type Account } from '../world'

const VERIFIERS = 3
/**
 * The wait before each frame. An uncancelled debate has eleven, so it takes a little over 13
 * seconds.
 */
const STEP_MS = 1200

type Frame = [type: number, data: Fields]

const progress = (
  round: number,
  phase: string,
  side: 'pro' | 'con',
  phaseLabel: string,
  more: Fields,
  extras: Fields = {},
): Frame => [61, { phase, side, phaseLabel, ...more, extras: { round_num: round, num_verifiers: VERIFIERS, ...extras } }]

/** A deep debate in which the second verifier finds a gap, so that another round is needed. */
function* course(topic: string): Generator<Frame> {
  const plan = `围绕“${topic}”，建议先做两个样板项目，以真实收益决定第二期投入。`
  const better = `${plan}同时与三个园区签订意向书，避免错过窗口期。`

  yield progress(1, 'initial_proposal', 'pro', '生成初始方案', { percent: 10, llmMessage: plan })
  for (const [round, text, passes] of [
    [1, plan, 1],
    [2, better, VERIFIERS],
  ] as const) {
    // Round 1 stops at the second verifier with a FAIL; in round 2 all three pass.
    for (let verifier = 1; verifier <= VERIFIERS; verifier++) {
      const verdict = verifier <= passes ? 'PASS' : 'FAIL'
      const llmMessage = verdict === 'PASS' ? '论据充分，结论可执行。' : '没有说明窗口期的风险，需要补充。'
      // Round 1 gives 40 and 45, the improved plan 60, round 2 gives 75, 80 and 85, so progress
      // never runs backwards.
      const percent = round * 35 + verifier * 5
      // The failing second verifier of round 1 still reports one pass, as the count is capped at
      // `passes`.
      const extras = { verifier_idx: verifier, verdict, passed_so_far: Math.min(verifier, passes) }
      yield progress(round, 'verify_result', 'con', `第 ${verifier} 位验证者已给出意见`, { percent, llmMessage }, extras)
      if (verdict === 'FAIL') break
    }
    yield progress(round, 'round_summary', 'con', '本轮结论', { llmMessage: text }, { passed_count: passes })
    if (round === 1) yield progress(1, 'modify', 'pro', '改进方案', { percent: 60, llmMessage: better })
  }
  yield progress(2, 'done', 'pro', '研究完成', { percent: 100, llmMessage: better })
  yield [62, { text: `## 研究结论\n\n${better}`, roundsCompleted: 2 }]
}

const stateOf = perAccount(() => ({ clients: new Map<string, WebSocket>(), running: new Set<string>() }))

async function debate(account: Account, taskId: string, { clientId, memoryId }: Fields, topic: string): Promise<void> {
  const { clients, running } = stateOf(account)
  // The socket is looked up for each frame, so a client that reconnects under the same id gets the
  // rest. Frames sent while it is away are lost.
  const tell = (type: number, data: Fields) =>
    clients.get(String(clientId))?.send(JSON.stringify({ type, data: { taskId, memoryId, ...data } }))
  // Done before the first wait, so the task can be cancelled as soon as its id is known.
  running.add(taskId)
  for (const [type, data] of course(topic)) {
    await pause(STEP_MS)
    // Checked after the wait, so a cancelled debate sends this notice in place of the next frame,
    // up to one step later.
    if (!running.has(taskId)) return tell(63, { errorMessage: 'Cancelled' })
    tell(type, data)
  }
  // From here on a cancel is refused as already over.
  running.delete(taskId)
}

export default {
  signedIn: new Hono<Env>()
    .post('/bridge/debate/create', async c => {
      const request = await c.req.json<Fields>()
      // The topic is the content of the first message in the history; later ones aren't read.
      const topic = textOf(fieldsOf(listOf(request.conversationHistory)[0]).content)
      if (!request.clientId || !topic) return c.json(refuse('缺少辩论话题'))
      const taskId = randomUUID()
      // Not awaited: the client needs the task id now, and the first frame comes a step later.
      void debate(c.var.account, taskId, request, topic)
      return c.json(ok({ taskId, planning: ['生成初始方案', '多轮验证', '形成报告'] }))
    })
    .post('/bridge/debate/:taskId/cancel', c =>
      c.json(stateOf(c.var.account).running.delete(c.req.param('taskId')) ? ok() : refuse('辩论已经结束')),
    ),

  sockets: {
    '/bridge/ws/chatServer/:clientId': (socket, { clientId }, account) => {
      const { clients } = stateOf(account)
      clients.set(clientId!, socket)
      // After a reconnect the old socket may close late; it must not remove the newer one
      // registered under the same id.
      socket.on('close', () => clients.get(clientId!) === socket && clients.delete(clientId!))
    },
  },
} satisfies Family
