import { onScopeDispose, type Ref } from 'vue'
import { fieldsOf, numberOf } from '@/core/answer'
import { appEvents } from '@/core/events'
import { isLoggedIn } from '@/core/session'
import { inTime } from '@/platform/pause'
import type { AgentCommonSocket } from '@/realtime/agentCommonSocket'
import { AGENT_SOCKET_TYPES, type AgentCommonFrame } from '@/realtime/agentVocabulary'
import { getAgentCommonSocket } from '@/realtime/channels'
import { typeOf } from './prices'
import { isFollowed } from './stored/mergeTurns'
import { turnHolding } from './stored/turnHolding'
import type { Conversation, ConversationRules, NewMessage, Turn } from './types'

/** How soon after its end an answer has brought all that comes with it, in milliseconds. */
const AT_ONCE = 3000
/** How long a push waits for the stored talk. */
const PATIENCE = 5000

const hasJustEnded = ({ endedAt = 0 }: Turn): boolean => endedAt > Date.now() - AT_ONCE

const isUnderWay = (turn: Turn): boolean => isFollowed(turn) || hasJustEnded(turn)
/** There is but one question that they can be about. */
const isClear = ({ turns, lastTurn }: Conversation): boolean => turns.length < 2 || (turns.length === 2 && isUnderWay(lastTurn))

/** These are about no question, or tell of something that is there. */
const PLACELESS: readonly number[] = [
  AGENT_SOCKET_TYPES.CONNECT_SUCCESS,
  AGENT_SOCKET_TYPES.HEARTBEAT,
  AGENT_SOCKET_TYPES.AGENT_STATUS,
  AGENT_SOCKET_TYPES.EXECUTION_PROGRESS,
  AGENT_SOCKET_TYPES.EXECUTION_END,
  AGENT_SOCKET_TYPES.ANALYSIS_PROGRESS,
  AGENT_SOCKET_TYPES.ANALYSIS_VERSIONS,
  AGENT_SOCKET_TYPES.ANALYSIS_VERSION,
  AGENT_SOCKET_TYPES.CREDIT_FILE_STEP,
  AGENT_SOCKET_TYPES.CREDIT_FILE_OVERVIEW,
]

const isWaiting = ({ replies }: Turn): boolean => replies.at(-1)?.state === 'waiting'

/**
 * Where the stored talk does not tell, a push belongs to the question that was the last when it came, unless an older answer has just ended:
 * while the last one was already being answered, or before it had a word.
 */
function turnByTime(turns: readonly Turn[], last: Turn, wasWaiting: boolean): Turn {
  const ended = turns.filter(turn => hasJustEnded(turn) && (wasWaiting || turn.endedAt! > (last.begunAt ?? 0)))
  return ended.sort((one, other) => one.endedAt! - other.endedAt!).at(-1) ?? last
}

/** Only the page in front hears the channel, also where another one shows the same conversation. */
let stopListening = () => {}

/**
 * Hands what the agent pushes to the conversation on the screen; a channel is open for that one alone. No push names its question, so the
 * stored talk is read first where there are several. Call the answer whenever the conversation changes, or another page may have taken
 * the channel.
 */
export function usePushes(
  shown: Readonly<Ref<Conversation>>,
  { pushes, records }: Pick<ConversationRules, 'pushes' | 'records'>,
  readStored: () => Promise<NewMessage[] | undefined>,
): () => void {
  let channel: AgentCommonSocket | undefined
  let stopOwn: typeof stopListening | undefined

  async function take(frame: AgentCommonFrame, conversation: Conversation): Promise<void> {
    const data = frame.data ?? frame
    const type = typeOf({ type: numberOf(frame.type) || fieldsOf(data).type, data })
    const handle = pushes[type]
    if (!handle) return
    const { lastTurn, turns } = conversation
    const wasWaiting = isWaiting(lastTurn)
    const wasUnderWay = isUnderWay(lastTurn)
    const stored = isClear(conversation) || PLACELESS.includes(type) ? undefined : await inTime(PATIENCE, readStored())
    // The next question may have come from another phone.
    const last = wasUnderWay ? lastTurn : conversation.lastTurn
    // What the quota or a price stops is the answer that is waited for.
    const isStopped = wasWaiting && type === AGENT_SOCKET_TYPES.TOKEN_QUOTA_EXHAUSTED
    const turn =
      turnHolding({ type, data }, stored ?? [], conversation, records) ?? (isStopped ? last : turnByTime(turns, last, wasWaiting))
    handle({ type, data, frame, turn }, conversation)
  }
  const takeFrame = (frame: AgentCommonFrame, conversation = shown.value) =>
    take(frame, conversation).catch(error => reportError(error))
  onScopeDispose(appEvents.on('globalExecutionUpdate', record => takeFrame({ type: record.type, data: record })))
  onScopeDispose(() => stopOwn === stopListening && channel?.close())

  return () => {
    stopListening()
    if (!isLoggedIn()) return
    const conversation = shown.value
    channel = getAgentCommonSocket(undefined, conversation.id)
    stopOwn = stopListening = channel.on('message', frame => takeFrame(frame, conversation))
    if (!channel.isActive) channel.connect()
  }
}
