import { RECORD_TYPES } from '@/api/conversations'
import type { Fields } from '@/core/answer'
import type { Conversation, ConversationRules, NewMessage, Push, Turn } from '@/features/conversation/types'
import { AGENT_SOCKET_TYPES } from '@/realtime/agentVocabulary'
import { timesAsked } from './keptTurns'
import { identityOf } from './mergeTurns'
import { rebuildMessagesFromHistory } from './storedMessages'

/** The record that the server makes of a push. Pictures, videos and analyses are known by themselves, wherever they stand. */
const RECORDS: Readonly<Record<number, (data: unknown) => Fields>> = {
  [AGENT_SOCKET_TYPES.CAREER_RECOMMEND]: data => ({ type: RECORD_TYPES.items, careerRecommendationVos: data }),
  [AGENT_SOCKET_TYPES.BEAN_ORDER]: data => ({ type: RECORD_TYPES.order, data }),
  [AGENT_SOCKET_TYPES.TOKEN_QUOTA_EXHAUSTED]: data => ({ type: RECORD_TYPES.payment, data }),
  [AGENT_SOCKET_TYPES.EXECUTION_RECORD]: data => ({ fileTaskProgressVo: data }),
  [AGENT_SOCKET_TYPES.COMPANY_SEARCH_RECOMMEND]: data => ({ type: RECORD_TYPES.company, data: [data].flat()[0] }),
}

/** The turn that holds in the stored talk what a push brings. Of several with the same, the newest. */
export function turnHolding(
  { type, data }: Pick<Push, 'type' | 'data'>,
  stored: readonly NewMessage[],
  { turns }: Conversation,
  records: ConversationRules['records'],
): Turn | undefined {
  const record = RECORDS[type]?.(data)
  const brought = record ? rebuildMessagesFromHistory([record], records).flatMap(({ parts }) => parts.map(identityOf)) : []
  const place = stored.findLastIndex(({ parts }) => parts.some(part => brought.includes(identityOf(part))))
  const questions = stored.slice(0, place + 1).filter(({ role }) => role === 'user')
  const text = questions.at(-1)?.sent?.text ?? ''
  return turns.filter(({ question }) => question?.sent?.text === text)[timesAsked(questions, text) - 1]
}
