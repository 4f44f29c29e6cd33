import type { Cards } from '@/features/conversation/types'
import PublishFormCard from './PublishFormCard.vue'
import PublishTypeCard from './PublishTypeCard.vue'

export const PUBLISHING_CARDS: Cards = { publishKinds: PublishTypeCard, publishForm: PublishFormCard }
