import type { Cards, ConversationPage, ConversationRules } from '@/features/conversation/types'
import { currentPage, usePage } from '@/platform/pages'
import PublishFormCard from './PublishFormCard.vue'
import PublishTypeCard from './PublishTypeCard.vue'
import { fillForm, openPrefilledForm } from './wizard'

export const PUBLISHING_CARDS: Cards = { publishKinds: PublishTypeCard, publishForm: PublishFormCard }

/** How a page answers on which the AI helps to publish: what the user tells becomes a filled form, which opens. */
export function usePublishingRules(talk: () => ConversationPage): Pick<ConversationRules, 'answer' | 'onEnd'> {
  const ownPage = usePage()
  return {
    answer: fillForm,
    onEnd({ id, parts }) {
      const filled = parts.find(part => part.kind === 'publishForm')
      // Whoever has gone elsewhere meanwhile finds the form in the conversation.
      if (filled && currentPage() === ownPage && talk().conversation.find(id)) openPrefilledForm(filled)
    },
  }
}
