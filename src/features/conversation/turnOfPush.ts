import { RECORD_TYPES } from '@/api/conversations'
import type { Fields } from '@/core/answer'
import { AGENT_SOCKET_TYPES } from '@/realtime/agentVocabulary'
import { identityOf, timesAsked, turnAsking } from './stored/identity'
import { rebuildMessagesFromHistory } from './stored/storedMessages'
import { isFollowed } from './turnState'
import type { Conversation, ConversationRules, NewMessage, Push, Turn } from './types'

/*
 * No push names the question that it belongs to. What the server stores of it stands there in the stored talk; all else goes by time.
 */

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

/** Only the stored talk can tell. Once an answer is over, the next question may have come from another phone. */
export const isDoubtful = (type: number, { turns, lastTurn }: Conversation): boolean =>
  !PLACELESS.includes(type) && (turns.length > 2 || (turns.length === 2 && !isFollowed(lastTurn)))

/** The record that the server makes of a push. Pictures, videos and analyses are known by themselves, wherever they stand. */
const RECORDS: Readonly<Record<number, (data: unknown) => Fields>> = {
  [AGENT_SOCKET_TYPES.CAREER_RECOMMEND]: data => ({ type: RECORD_TYPES.items, careerRecommendationVos: data }),
  [AGENT_SOCKET_TYPES.BEAN_ORDER]: data => ({ type: RECORD_TYPES.order, data }),
  [AGENT_SOCKET_TYPES.TOKEN_QUOTA_EXHAUSTED]: data => ({ type: RECORD_TYPES.payment, data }),
  [AGENT_SOCKET_TYPES.EXECUTION_RECORD]: data => ({ fileTaskProgressVo: data }),
  [AGENT_SOCKET_TYPES.COMPANY_SEARCH_RECOMMEND]: data => ({ type: RECORD_TYPES.company, data: [data].flat()[0] }),
}

type Brought = Pick<Push, 'type' | 'data'>

/** Of several that hold the same in the stored talk, the newest. */
function turnHolding(
  { type, data }: Brought,
  conversation: Conversation,
  stored: readonly NewMessage[],
  records: ConversationRules['records'],
): Turn | undefined {
  const record = RECORDS[type]?.(data)
  const brought = record ? rebuildMessagesFromHistory([record], records).flatMap(({ parts }) => parts.map(identityOf)) : []
  const place = stored.findLastIndex(({ parts }) => parts.some(part => brought.includes(identityOf(part))))
  const questions = stored.slice(0, place + 1).filter(({ role }) => role === 'user')
  const text = questions.at(-1)?.sent?.text ?? ''
  return turnAsking(text, timesAsked(questions, text), conversation)
}

/** How soon after its end an answer has brought all that comes with it, in milliseconds. */
const AT_ONCE = 3000

/**
 * The last question by then, unless an older answer has just ended: before the last one had a word, or while it was being written. What a
 * price or the quota stops is always the last.
 */
function turnByTime({ type }: Brought, { turns }: Conversation, cameAt: number): Turn {
  const asked = turns.filter(({ begunAt = 0 }) => begunAt <= cameAt)
  const last = asked.at(-1)!
  if (type === AGENT_SOCKET_TYPES.TOKEN_QUOTA_EXHAUSTED) return last
  const since = Math.max(cameAt - AT_ONCE, (last.begins && last.begunAt) || 0)
  const ended = asked.filter(({ endedAt = 0 }) => endedAt > since)
  return ended.sort((one, other) => one.endedAt! - other.endedAt!).at(-1) ?? last
}

/** `stored`: the talk as the server has it, where that was read. */
export const turnOfPush = (
  push: Brought & { cameAt: number },
  conversation: Conversation,
  stored: readonly NewMessage[] = [],
  records: ConversationRules['records'],
): Turn => turnHolding(push, conversation, stored, records) ?? turnByTime(push, conversation, push.cameAt)
