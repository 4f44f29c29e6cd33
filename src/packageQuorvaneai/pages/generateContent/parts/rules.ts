import { TALK_TYPES } from '@/api/conversations'
import { addPicturesOrWelcome, mergePushedImages, showStatus } from '@/features/conversation/pushes'
import { ownPageOf } from '@/features/conversation/stored/openStoredConversation'
import { TASK_PUSHES } from '@/features/conversation/tasks'
import type { Cards, ConversationRules, StoredConversation } from '@/features/conversation/types'
import { DECISION_DEBATE_PUSHES } from '@/features/decisionDebate/debateSession'
import AiBeanOrderCard from '@/features/generation/AiBeanOrderCard.vue'
import OfferCard from '@/features/generation/OfferCard.vue'
import { OFFER_PUSHES } from '@/features/generation/offers'
import { ORDER_PUSHES } from '@/features/generation/orders'
import PptGeneratingCard from '@/features/generation/PptGeneratingCard.vue'
import PriceCard from '@/features/generation/PriceCard.vue'
import { PUBLISHING_CARDS } from '@/features/publishing/cards'
import QuotaCard from '@/features/quota/QuotaCard.vue'
import { RESEARCH_CARDS } from '@/features/research/followUps'
import { WORKFLOW_CARDS } from '@/features/teamwork/cards'
import { WORKFLOW_PUSHES } from '@/features/teamwork/workflow'
import { AGENT_SOCKET_TYPES } from '@/realtime/agentVocabulary'
import QuestionsCard from '../../../parts/supplement/QuestionsCard.vue'

export const GENERATION_PUSHES: ConversationRules['pushes'] = {
  [AGENT_SOCKET_TYPES.PUSH_CONVERSATION_IMAGE]: mergePushedImages,
  [AGENT_SOCKET_TYPES.AGENT_STATUS]: showStatus,
  [AGENT_SOCKET_TYPES.AI_GENERATE_IMAGE]: addPicturesOrWelcome,
  ...WORKFLOW_PUSHES,
  ...TASK_PUSHES,
  ...ORDER_PUSHES,
  ...OFFER_PUSHES,
  ...DECISION_DEBATE_PUSHES,
}

export const GENERATION_CARDS: Cards = {
  ...PUBLISHING_CARDS,
  ...WORKFLOW_CARDS,
  ...RESEARCH_CARDS,
  offer: OfferCard,
  questions: QuestionsCard,
  task: PptGeneratingCard,
  order: AiBeanOrderCard,
  price: PriceCard,
  quota: QuotaCard,
}

const LONG_CONVERSATIONS: readonly number[] = [TALK_TYPES.usual, TALK_TYPES.decision, TALK_TYPES.deepThinking]

/** Conversations that no other page claims. */
export const isNobodysTalk = (stored: StoredConversation): boolean =>
  !ownPageOf(stored) && !LONG_CONVERSATIONS.includes(stored.selectedType ?? 0)
