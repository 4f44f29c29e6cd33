import type { Cards } from '@/features/conversation/types'
import DebateReportHead from './DebateReportHead.vue'
import DeepDebateCard from './DeepDebateCard.vue'

export const DEEP_DEBATE_CARDS: Cards = { deepDebate: DeepDebateCard, debateReport: DebateReportHead }
