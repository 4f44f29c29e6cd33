import { reactive } from 'vue'
import { RECORD_TYPES } from '@/api/conversations'
import { cancelDeepDebate, createDeepDebate } from '@/api/deepDebate'
import { answerMessage, fieldsOf, isAnswered, jsonOf, numberOf, textOf } from '@/core/answer'
import { isLoggedIn } from '@/core/session'
import { onOtherUser, onSessionEnd, onSessionStart } from '@/core/sessionLife'
import { toastError } from '@/core/toasts'
import { fetchStored } from '@/features/conversation/stored/fetchStored'
import { appState } from '@/platform/app'
import { onNetworkChange } from '@/platform/device'
import { showToast } from '@/platform/feedback'
import { openPage, pageUrl } from '@/platform/pages'
import { pause } from '@/platform/pause'
import { currentAgentAccountId } from '@/realtime/agentVocabulary'
import { DEBATE_FRAME_SUCCESS, getDebateBridgeSocket, type DebateBridgeSocket } from '@/realtime/debateBridgeSocket'
import { keepSteps, keptSteps, noteDebate, type KeptDebate } from './keptDebates'
import { readDebateStep, stepsInHistory, type DebateOutcome, type DebateStep } from './steps'

/** Agents argue about a topic until their answer stands. The server does it; this follows. */
export interface DeepDebate {
  /** Empty until the server has taken it on. */
  taskId: string
  memoryId: string
  topic: string
  status: 'starting' | 'running' | 'create_failed' | DebateOutcome
  /** What the server wants to do first. */
  plan: string
  steps: DebateStep[]
  /** The user has asked for its end. */
  isCancelling: boolean
  /** Something may have been said while nobody listened. */
  hasGaps: boolean
}

/** What the user reads of the ways that a debate ends. */
export const DEBATE_ENDS: Partial<Record<DeepDebate['status'], { label: string; hint: string }>> = {
  success: { label: '研究完成', hint: '点击查看辩论验证过程' },
  cancelled: { label: '研究终止', hint: '任务取消' },
  failure: { label: '研究终止', hint: '创建任务失败' },
  create_failed: { label: '启动失败', hint: '创建任务失败' },
}

export const isRunning = ({ status }: DeepDebate): boolean => !DEBATE_ENDS[status]

/** Debates that the user has followed or read since they opened the app, the newest first. */
const debates: DeepDebate[] = []
const running = (): DeepDebate[] => debates.filter(isRunning)

/** Milliseconds without news until the stored conversation is asked, and until a debate counts as lost. */
const SILENCE = 30_000
const PATIENCE = 600_000
/** How long the news of a cancelled debate may take. */
const CANCEL_TIME = 10_000
/** How soon the agents are heard when only the answer to the request for a debate was lost. */
const FIRST_WORD = 15_000

let heardAt = 0
let watchdog: ReturnType<typeof setInterval> | undefined

/** One channel brings the news of all debates. */
function listen(): DebateBridgeSocket {
  const client = getDebateBridgeSocket(currentAgentAccountId())
  client.on('frame', takeFrame)
  client.on('open', lookForResults)
  watchdog ??= setInterval(() => void checkSilence(), SILENCE)
  return client
}

const openChannel = (): Promise<void> =>
  new Promise((resolve, reject) => {
    const client = listen()
    if (client.isConnected) return resolve()
    client.on('open', () => resolve())
    client.on('error', reject)
    client.connect()
  })

function reconnect(): void {
  if (isLoggedIn() && running().length) listen().connect()
}
appState.on('show', reconnect)
onNetworkChange(isOnline => isOnline && reconnect())

function hangUp(): void {
  clearInterval(watchdog)
  watchdog = undefined
  getDebateBridgeSocket(currentAgentAccountId()).close()
}
onSessionEnd(() => {
  clearInterval(watchdog)
  watchdog = undefined
})
onOtherUser(() => (debates.length = 0))
// Their page may have waited below the sign-in.
onSessionStart(() => {
  heardAt = Date.now()
  running().forEach(noteDebate)
  reconnect()
})

function end(debate: DeepDebate, status: DeepDebate['status']): void {
  if (!running().includes(debate)) return
  debate.status = status
  noteDebate(debate)
  if (!running().length) hangUp()
  if (status !== 'success') showToast(DEBATE_ENDS[status]!.hint)
}

/** The server's answer names it, or the first that is heard of it. */
function nameDebate(debate: DeepDebate, taskId: string): void {
  if (debate.taskId || !taskId) return
  debate.taskId = taskId
  noteDebate(debate)
  if (debate.isCancelling) void requestCancel(debate)
}

function takeFrame(frame: unknown): void {
  const step = readDebateStep(frame)
  const { taskId, memoryId, outcome } = step
  const open = running().filter(debate => !memoryId || debate.memoryId === memoryId)
  // Either side may not know the task's id.
  const debate = open.find(one => one.taskId === taskId) ?? open.find(one => !one.taskId || !taskId)
  if (!debate || debate.steps.some(({ key }) => key === step.key)) return
  nameDebate(debate, taskId)
  heardAt = Date.now()
  debate.steps.push(step)
  void keepSteps(taskId || debate.taskId, debate.steps)
  if (outcome) end(debate, outcome)
  if (outcome === 'success' && debate.hasGaps) void catchUp(debate).catch(() => undefined)
}

/** The conversation keeps what was said in a debate that has ended, and its report. */
async function catchUp(debate: DeepDebate): Promise<void> {
  const { taskId, memoryId } = debate
  const { contents } = await fetchStored({ memoryId })
  const said = stepsInHistory(contents, taskId)
  const ends = debate.steps.filter(({ outcome }) => outcome)
  if (said.length > debate.steps.length - ends.length) {
    debate.steps = [...said, ...ends]
    void keepSteps(taskId, debate.steps)
  }
  const result = contents.map(({ type, data }) => ({ type: numberOf(type), data: fieldsOf(jsonOf(data)) }))
  const report = result.find(({ type, data }) => type === RECORD_TYPES.researchReport && textOf(data.taskId) === taskId)
  if (report) takeFrame({ type: DEBATE_FRAME_SUCCESS, data: { ...report.data, memoryId } })
}

/** For debates that may have gone on unheard. */
function lookForResults(): Promise<unknown> {
  const known = running().filter(({ taskId }) => taskId)
  for (const debate of known) debate.hasGaps = true
  return Promise.allSettled(known.map(catchUp))
}

async function checkSilence(): Promise<void> {
  const silence = Date.now() - heardAt
  if (silence < SILENCE) return
  reconnect()
  await lookForResults()
  if (silence > PATIENCE) for (const debate of running()) end(debate, 'failure')
}

/** A debate to look at. Nobody follows it. */
export const shownDebate = (given: KeptDebate, steps: DebateStep[] = []): DeepDebate =>
  reactive({ ...given, steps, plan: '', isCancelling: false, hasGaps: false })

function enter(given: KeptDebate, steps?: DebateStep[]): DeepDebate {
  const debate = Object.assign(shownDebate(given, steps), { hasGaps: !!given.taskId })
  debates.unshift(debate)
  heardAt = Date.now()
  return debate
}

async function create(debate: DeepDebate, question: string): Promise<void> {
  try {
    await openChannel()
    // The user may have stopped it while the line was down.
    if (!isRunning(debate)) return
    debate.status = 'running'
    const { taskId, planning } = await createDeepDebate(currentAgentAccountId(), debate.memoryId, question)
    // Somebody else may have signed in meanwhile.
    if (!debates.includes(debate)) return
    debate.plan = planning[0] ?? ''
    nameDebate(debate, taskId)
  } catch (failure) {
    if (debate.status === 'running' && !isAnswered(failure)) await pause(FIRST_WORD)
    if (!debate.steps.length) end(debate, answerMessage(failure).includes('Cancelled') ? 'cancelled' : 'create_failed')
  }
}

/** `question`: the topic with all that the user has sent along. */
export function startDeepDebate(memoryId: string, topic: string, question: string): DeepDebate {
  const debate = enter({ taskId: '', memoryId, topic, status: 'starting' })
  void create(debate, question)
  return debate
}

async function requestCancel(debate: DeepDebate): Promise<void> {
  try {
    await cancelDeepDebate(debate.taskId)
    showToast('取消请求已发送')
    setTimeout(() => end(debate, 'cancelled'), CANCEL_TIME)
  } catch (failure) {
    debate.isCancelling = false
    toastError(failure, '取消失败')
    // It may have ended unheard.
    void lookForResults()
  }
}

/** The debate goes on until the server says that it has stopped. */
export function stopDeepDebate(debate: DeepDebate): void {
  if (debate.isCancelling) return
  // The server knows nothing of it yet.
  if (debate.status === 'starting') return end(debate, 'cancelled')
  debate.isCancelling = true
  if (debate.taskId) void requestCancel(debate)
}

/** What an earlier run of the app has left of a debate. If that still ran, it is followed again. */
export async function resumeDeepDebate(known: KeptDebate): Promise<DeepDebate> {
  const steps = await keptSteps(known.taskId)
  const living = findDeepDebate(known)
  if (living) return living
  const debate = enter(known, steps)
  reconnect()
  return debate
}

export const findDeepDebate = ({ taskId, memoryId, topic }: Omit<KeptDebate, 'status'>): DeepDebate | undefined =>
  debates.find(debate => (taskId ? debate.taskId === taskId : debate.memoryId === memoryId && debate.topic === topic))

/** Shows how the debate went, or goes. */
export function openDeepDebate(debate: DeepDebate): void {
  const { taskId, memoryId, topic } = debate
  if (!findDeepDebate(debate)) {
    debates.unshift(debate)
    noteDebate(debate)
    void keepSteps(taskId, debate.steps)
  }
  openPage(pageUrl('/packageQuorvaneai/pages/deepDebate/deepDebate', { taskId, memoryId, topic }))
}
