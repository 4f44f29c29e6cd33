import { later } from '@/components/later'
import type { Cards } from '@/features/conversation/types'
import { DEEP_DEBATE_CARDS } from '@/features/deepDebate/cards'
import AiBeanOrderCard from '@/features/generation/AiBeanOrderCard.vue'
import PptGeneratingCard from '@/features/generation/PptGeneratingCard.vue'
import PriceCard from '@/features/generation/PriceCard.vue'
import QuotaCard from '@/features/quota/QuotaCard.vue'
import InvitationCard from '@/features/rewards/InvitationCard.vue'
import QuestionsCard from '../../../parts/supplement/QuestionsCard.vue'
import HelpCard from './HelpCard.vue'

export const CARDS: Cards = {
  task: PptGeneratingCard,
  order: AiBeanOrderCard,
  price: PriceCard,
  quota: QuotaCard,
  help: HelpCard,
  questions: QuestionsCard,
  invitation: InvitationCard,
  analysis: later(() => import('@/features/decisions/report/AnalysisCard.vue')),
  company: later(() => import('@/features/companies/talk/CompanyCard.vue')),
  ...DEEP_DEBATE_CARDS,
}
