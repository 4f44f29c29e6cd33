import { randomUUID } from 'node:crypto'
import type { WebSocket } from 'ws'
import { textOf, type Fields } from '@/core/answer'
import { pause } from '@/platform/pause'
import { DEBATE_FRAME_FAILURE, DEBATE_FRAME_PROGRESS, DEBATE_FRAME_SUCCESS } from '@/realtime/debateBridgeSocket'
import { perAccount, type Account } from '../world'
import { noteDeepDebate, noteQuestion } from './talks'

const VERIFIERS = 3
const STEP_MS = 900
const SLOW_STEP_MS = 6000

type Frame = { type: number; data: Fields }

const step = (
  round: number,
  phase: string,
  side: 'pro' | 'con',
  phaseLabel: string,
  llmMessage?: string,
  extras: Fields = {},
): Frame => ({
  type: DEBATE_FRAME_PROGRESS,
  data: { phase, side, phaseLabel, llmMessage, extras: { round_num: round, num_verifiers: VERIFIERS, ...extras } },
})

const OBJECTIONS = [
  '现金流只算到第六个月，而设备验收在第八个月。中间两个月靠什么支撑，方案没有说明。',
  '“先做样板”是对的，但没有写清什么结果算成功。没有标准，样板只会一直做下去。',
]
const AGREEMENTS = [
  '现金流与验收时间已经对上，最坏情况下还有 **1.5 个月**余量。通过。',
  '成功标准可以量化，第三方也能核对。通过。',
  '退出条件写得明确，损失上限为首期投入的 30%。通过。',
]

const planFor = (topic: string) => `围绕“${topic}”，建议分两步：

1. 先做 **2 个样板项目**，用三个月的真实收益决定是否扩大。
2. 同时与园区签意向书，保住窗口期，但不提前投入设备。`

const reportFor = (topic: string) => `## 结论

**可以做，但分两期投入。** 关于“${topic}”，样板先行的收益与风险最平衡。

| 方案 | 首期投入 | 回本 | 最大损失 |
| --- | ---: | --- | ---: |
| 一次铺开 | 800 万 | 3.5 年 | 320 万 |
| **分两期** | 260 万 | 4 年 | 78 万 |
| 暂不投入 | 0 | – | 失去窗口期 |

### 三个前提

- 设备款分三次付，最后一笔在验收之后
- 样板连续 3 个月达到测算收益的 **85%**，才进入第二期
- 任何一个园区退出，立即重算现金流`

/** Topics tell how their debate goes: “失败”, “中止” (the server cancels it) and “慢”. All others end well, in the second round. */
function* course(topic: string): Generator<Frame> {
  yield { type: DEBATE_FRAME_PROGRESS, data: { phase: 'starting', message: 'Preparing the panel of verifiers' } }
  yield step(1, 'initial_proposal', 'pro', '生成初始方案', planFor(topic), { status: 'completed' })
  yield step(1, 'verify_result', 'con', '验证方案', AGREEMENTS[0], { verifier_idx: 1, verdict: 'PASS', passed_so_far: 1 })
  if (topic.includes('失败')) return yield { type: DEBATE_FRAME_FAILURE, data: { errorMessage: '验证服务暂时不可用' } }
  if (topic.includes('中止')) return yield { type: DEBATE_FRAME_FAILURE, data: { errorMessage: 'Cancelled' } }
  yield step(1, 'verify_result', 'con', '验证方案', OBJECTIONS[0], { verifier_idx: 2, verdict: 'FAIL', passed_so_far: 0 })
  yield step(1, 'bug_report', 'con', '汇总问题', `需要修正的问题：\n\n- ${OBJECTIONS.join('\n- ')}`)
  const better = `${planFor(topic)}\n3. 设备款改为验收后付尾款；样板达到测算收益的 85% 才进入第二期。`
  yield step(1, 'modify', 'pro', '改进方案', better)
  for (const [i, agreement] of AGREEMENTS.entries())
    yield step(2, 'verify_result', 'con', '验证方案', agreement, { verifier_idx: i + 1, verdict: 'PASS', passed_so_far: i + 1 })
  yield step(2, 'round_summary', 'con', '本轮结论', `${VERIFIERS} 位验证者连续通过，方案成立。`, { passed_count: VERIFIERS })
  yield step(2, 'accept', 'pro', '方案通过', better)
  yield step(2, 'done', 'pro', '研究完成', better)
  yield { type: DEBATE_FRAME_SUCCESS, data: { text: reportFor(topic), roundsCompleted: 2 } }
}

const stateOf = perAccount(() => ({ clients: new Map<string, WebSocket>(), running: new Set<string>() }))

async function run(account: Account, task: { taskId: string; memoryId: string; clientId: string; topic: string }): Promise<void> {
  const { taskId, memoryId, clientId, topic } = task
  const { clients, running } = stateOf(account)
  const said: Frame[] = []
  for (const planned of course(topic)) {
    await pause(topic.includes('慢') ? SLOW_STEP_MS : STEP_MS)
    const { type, data } = running.has(taskId) ? planned : { type: DEBATE_FRAME_FAILURE, data: { errorMessage: 'Cancelled' } }
    const frame = { type, data: { taskId, memoryId, ...data } }
    said.push(frame)
    if (type === DEBATE_FRAME_SUCCESS) noteDeepDebate(account, memoryId, taskId, frame.data, said)
    clients.get(clientId)?.send(JSON.stringify(frame))
    if (type === DEBATE_FRAME_FAILURE) break
  }
  running.delete(taskId)
}

export function startDeepDebate(account: Account, request: Fields, topic: string): string {
  const taskId = randomUUID()
  const memoryId = textOf(request.memoryId)
  noteQuestion(account, memoryId, topic, 'deepDebate')
  stateOf(account).running.add(taskId)
  void run(account, { taskId, memoryId, clientId: textOf(request.clientId), topic })
  return taskId
}

export const cancelDeepDebate = (account: Account, taskId: string): boolean => stateOf(account).running.delete(taskId)

/** What happens while nobody listens is not told again. */
export function serveDeepDebates(socket: WebSocket, clientId: string, account: Account): void {
  const { clients } = stateOf(account)
  clients.set(clientId, socket)
  socket.on('close', () => clients.get(clientId) === socket && clients.delete(clientId))
}
