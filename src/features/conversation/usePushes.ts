import { onScopeDispose, type Ref } from 'vue'
import { fieldsOf, numberOf } from '@/core/answer'
import { appEvents } from '@/core/events'
import { isLoggedIn } from '@/core/session'
import { takePrice } from '@/features/generation/orders'
import type { AgentCommonSocket } from '@/realtime/agentCommonSocket'
import { AGENT_SOCKET_TYPES, type AgentCommonFrame } from '@/realtime/agentVocabulary'
import { getAgentCommonSocket } from '@/realtime/channels'
import { takingAll } from '@/realtime/listeners'
import type { Conversation, ConversationRules, Turn } from './types'

/** How soon after its end an answer has brought all that comes with it, in milliseconds. */
const AT_ONCE = 3000
/** How long the word of that end may be on its way, which comes on another channel. */
const BRIEF = 100

/**
 * The turn that a push belongs to; none says so itself. What stands in place of an answer belongs to the question that waits for one. All
 * else is about the last question, unless an older answer has just ended: while the last one was already being answered, or before it has
 * a word.
 */
function turnOfPush(type: number, { turns, lastTurn: last }: Conversation): Turn {
  const isWaiting = last.replies.at(-1)?.state === 'waiting'
  if (isWaiting && type === AGENT_SOCKET_TYPES.TOKEN_QUOTA_EXHAUSTED) return last
  const since = Math.max(Date.now() - AT_ONCE, isWaiting ? 0 : (last.begunAt ?? 0))
  const ended = turns.filter(({ endedAt = 0 }) => endedAt > since)
  return ended.sort((one, other) => one.endedAt! - other.endedAt!).at(-1) ?? last
}

/** Only the page in front hears the channel, also where another one shows the same conversation. */
let stopListening = () => {}

/**
 * Hands what the agent pushes to the conversation on the screen; a channel is open for that one alone. Call the answer whenever
 * the conversation changes, or another page may have taken the channel.
 */
export function usePushes(
  shown: Readonly<Ref<Conversation>>,
  pushes: ConversationRules['pushes'],
  readStored: () => Promise<unknown>,
): () => void {
  let channel: AgentCommonSocket | undefined
  let stopOwn: typeof stopListening | undefined

  function takeFrame(frame: AgentCommonFrame, conversation = shown.value) {
    const data = frame.data ?? frame
    const type = numberOf(frame.type) || numberOf(fieldsOf(data).type)
    const isPrice = type === AGENT_SOCKET_TYPES.TOKEN_QUOTA_EXHAUSTED
    const take = () => {
      const push = { type, data, frame, turn: turnOfPush(type, conversation) }
      // The page hears of it too, as it may be about the quota.
      if (isPrice) takePrice(push, conversation)
      pushes[type]?.(push, conversation)
    }
    if (!conversation.turns.some(({ state }) => state === 'unheard')) take()
    // Of several questions without an answer, the stored talk tells which one has this price.
    else if (isPrice) void readStored().then(take)
    else setTimeout(take, BRIEF)
  }
  onScopeDispose(appEvents.on('globalExecutionUpdate', record => takeFrame({ type: record.type, data: record })))
  onScopeDispose(() => stopOwn === stopListening && channel?.close())

  return () => {
    stopListening()
    if (!isLoggedIn()) return
    const conversation = shown.value
    channel = getAgentCommonSocket(undefined, conversation.id)
    stopOwn = stopListening = channel.on(
      'message',
      takingAll(frame => takeFrame(frame, conversation)),
    )
    if (!channel.isActive) channel.connect()
  }
}
