import { markRaw, reactive, shallowReactive } from 'vue'
import { textOf } from '@/core/answer'
import { session } from '@/core/session'
import { onOtherUser, onSessionEnd } from '@/core/sessionLife'
import { AnswerText } from '@/features/answers/answerText'
import { plainTextOf } from '@/features/answers/plainText'
import type { ConversationRules, Push } from '@/features/conversation/types'
import { translateText } from '@/i18n'
import { isOnline } from '@/platform/device'
import { pause } from '@/platform/pause'
import { AgentChatSocket } from '@/realtime/agentChatSocket'
import { AgentCommonSocket } from '@/realtime/agentCommonSocket'
import { AgentRefusal } from '@/realtime/agentFrames'
import { AGENT_SOCKET_TYPES, currentAgentAccountId, type AgentCommonFrame } from '@/realtime/agentVocabulary'
import { getAgentCommonSocket } from '@/realtime/channels'
import { takingAll } from '@/realtime/listeners'
import { currentAgentSessionId, newMemoryId } from '@/realtime/memoryId'
import { streamAgentChat } from '@/realtime/streamAgentChat'
import { isAgreementReply } from './agreement'

/** The opposition questions the plan, the square defends it. */
type DebateSide = 'opposition' | 'square'

interface DebateMessage {
  side: DebateSide | 'givenPlan' | 'finalPlan'
  content: string
  isTyping: boolean
  /** Nothing came of the turn. */
  isFailed: boolean
}

/** Two AIs argue about a plan. They go on whatever page is open. */
interface Debate {
  plan: string
  messages: DebateMessage[]
  /** One opposition turn and the answer to it. */
  readonly round: number
  /** How it ended, if it has. */
  end?: 'agreement' | 'limit' | 'failure'
  /** What the service says about a turn that it refuses. */
  reason?: string
  /** Why it waits for the user: the next words cost beans, or quota that is not there. */
  stoppedBy?: Stop
  /** The conversation that the plan comes from; the final plan arrives there. */
  readonly memoryId: string
  /** Each side has a conversation of its own, both over a channel that no other prompt uses. */
  readonly memoryIds: Readonly<Record<DebateSide, string>>
  channel: AgentChatSocket
}
export type Stop = Pick<Push, 'type' | 'data'>

/** The debate that there is, running or ended. While its page is not on the screen it is put aside. */
export const debateSessionStore = shallowReactive({ debate: undefined as Debate | undefined, isMinimized: false })

const TYPES = { opposition: 'aidebateopposition', square: 'aidebate' } as const
const FINAL_PLAN = AGENT_SOCKET_TYPES.DIALECTICAL_REPORT
const DEBATE_ROUND_LIMIT = 10
const PAUSE = 1500
/** How long a side may be silent, in milliseconds. */
const TIME_LIMIT = 120_000

const isOver = (debate: Debate): boolean => debateSessionStore.debate !== debate || !!(debate.end ?? debate.stoppedBy)

export const isDebating = (): boolean => !!debateSessionStore.debate && !isOver(debateSessionStore.debate)

/** Begins a debate on the plan of a conversation, in place of any other. */
export function startDebate(plan: string, memoryId = currentAgentSessionId()): void {
  endDebate()
  const opposition = newMemoryId()
  let square = opposition
  while (square === opposition) square = newMemoryId()
  const debate: Debate = reactive({
    plan,
    messages: [],
    get round() {
      return this.messages.filter(({ side }) => side === 'opposition').length
    },
    memoryId,
    memoryIds: { opposition, square },
    channel: openChannel(),
  })
  debateSessionStore.debate = debate
  void argue(debate)
}

const openChannel = () => markRaw(new AgentChatSocket(session.clientId))

/** Goes on where the service has stopped it. */
export function resumeDebate(): void {
  const { debate } = debateSessionStore
  if (!debate?.stoppedBy) return
  Object.assign(debate, { stoppedBy: undefined, channel: openChannel() })
  void argue(debate)
}

/** Ends the debate and forgets it. */
export function endDebate(): void {
  const { debate } = debateSessionStore
  Object.assign(debateSessionStore, { debate: undefined, isMinimized: false })
  debate?.channel.cancelActiveTurn()
  debate?.channel.close()
}
onOtherUser(endDebate)
// What was said so far stays for its user, who can have it argued out once more.
onSessionEnd(() => {
  const { debate } = debateSessionStore
  if (!debate || isOver(debate)) return
  debate.end = 'failure'
  debate.channel.close()
})

async function argue(debate: Debate): Promise<void> {
  while (!isOver(debate)) {
    const before = debate.messages.findLast(({ side }) => side in TYPES)
    const side = before?.side === 'opposition' ? 'square' : 'opposition'
    const words = await takeTurn(debate, side)
    if (isOver(debate)) break
    if (side === 'opposition' && isAgreementReply(words)) debate.end = 'agreement'
    else if (side === 'square' && !words && before?.isFailed) debate.end = 'failure'
    else if (side === 'square' && debate.round === DEBATE_ROUND_LIMIT) debate.end = 'limit'
    else await pause(PAUSE)
  }
  debate.channel.close()
}

/** Answers what was said; nothing when the side had no words. */
async function takeTurn(debate: Debate, side: DebateSide): Promise<string> {
  debate.messages.push({ side, content: '', isTyping: true, isFailed: false })
  const message = debate.messages.at(-1)!
  const stops = hearStops(debate, side)
  const isHeard = () => speak(debate, message, side)
  // A broken turn gets a second try, but nobody is waited for without a line.
  message.isFailed = !(await isHeard()) && (isOver(debate) || !isOnline() || !(await isHeard()))
  message.isTyping = false
  stops.close()
  if (message.isFailed && debate.stoppedBy) debate.messages.splice(debate.messages.indexOf(message), 1)
  else if (message.isFailed && !isOnline())
    Object.assign(debate, { end: 'failure', reason: translateText('网络连接不可用，请检查网络设置后重试。') })
  return message.isFailed ? '' : message.content
}

/** The conversation of a side is told in place of its words what they cost, or that the quota is used up. */
function hearStops(debate: Debate, side: DebateSide): AgentCommonSocket {
  const channel = new AgentCommonSocket(currentAgentAccountId(), debate.memoryIds[side])
  const stop = ({ type, data }: AgentCommonFrame) => {
    if (Number(type) !== AGENT_SOCKET_TYPES.TOKEN_QUOTA_EXHAUSTED) return
    debate.stoppedBy = { type: Number(type), data }
    debate.channel.close()
  }
  channel.on('message', takingAll(stop))
  channel.connect()
  return channel
}

/** The newest argument of the other side; a debate begins with a mere sign. */
function argumentFor({ messages, round, plan }: Debate, side: DebateSide): string {
  if (side === 'opposition' && round === 1) return '1'
  const argument = messages.findLast(said => said.side === (side === 'square' ? 'opposition' : 'square') && !said.isFailed)
  return plainTextOf(argument?.content || plan)
}

/** Writes what the AI says into the message; false when it broke off. */
function speak(debate: Debate, message: DebateMessage, side: DebateSide): Promise<boolean> {
  const text = new AnswerText()
  message.content = ''
  return new Promise(resolve => {
    const fail = (error?: unknown) => {
      clearTimeout(watchdog)
      if (error instanceof AgentRefusal) debate.reason = error.message
      resolve(false)
    }
    const giveUp = () => {
      debate.channel.cancelActiveTurn()
      fail()
    }
    let watchdog = setTimeout(giveUp, TIME_LIMIT)
    streamAgentChat(
      {
        memoryId: debate.memoryIds[side],
        type: TYPES[side],
        userMessage: argumentFor(debate, side),
        report: debate.plan || undefined,
      },
      {
        onChunkReceived(chunk) {
          clearTimeout(watchdog)
          watchdog = setTimeout(giveUp, TIME_LIMIT)
          message.content = text.take(chunk).parts().resultContent
        },
        onComplete() {
          clearTimeout(watchdog)
          message.content = text.take().parts().resultContent
          resolve(!!message.content)
        },
        onFail: fail,
        onReplaced: () => fail(),
      },
      debate.channel,
    )
  })
}

/** Shows what the AI made of the plan, beside the plan as it was. */
function showFinalPlan(data: unknown): void {
  const { debate } = debateSessionStore
  const content = textOf(data)
  if (!debate || !content) return
  // The plan of an older debate in the same conversation may come first.
  const shown = debate.messages.find(({ side }) => side === 'finalPlan')
  if (shown) return void (shown.content = content)
  const card = { isTyping: false, isFailed: false }
  debate.messages.push({ side: 'givenPlan', content: debate.plan, ...card }, { side: 'finalPlan', content, ...card })
}

const takePlan = takingAll<AgentCommonFrame>(({ type, data }) => Number(type) === FINAL_PLAN && showFinalPlan(data))

/**
 * The final plan arrives in the conversation that the first one comes from. Call it whenever the debate comes to the screen:
 * another page may have closed the channel. What was missed comes again.
 */
export function awaitFinalPlan(): void {
  const { debate } = debateSessionStore
  if (!debate) return
  const channel = getAgentCommonSocket(undefined, debate.memoryId)
  channel.on('message', takePlan)
  if (!channel.isActive) channel.connect()
}

/** For the pages whose reports are debated: there the plan may arrive while the debate is put aside, and so may that of another one. */
export const DECISION_DEBATE_PUSHES: ConversationRules['pushes'] = {
  [FINAL_PLAN]: ({ data }, { id }) => id === debateSessionStore.debate?.memoryId && showFinalPlan(data),
}
