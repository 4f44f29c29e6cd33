import { conversationInFront } from '@/features/conversation/livingConversations'
import type { Cards, Message } from '@/features/conversation/types'
import PublishFormCard from './PublishFormCard.vue'
import PublishTypeCard from './PublishTypeCard.vue'
import { openPrefilledForm } from './wizard'

export const PUBLISHING_CARDS: Cards = { publishKinds: PublishTypeCard, publishForm: PublishFormCard }

/** Once `fillForm` has answered. Whoever has gone elsewhere meanwhile finds the form in the conversation. */
export function openFilledForm({ id, parts }: Message): void {
  const filled = parts.find(part => part.kind === 'publishForm')
  if (filled && conversationInFront()?.find(id)) openPrefilledForm(filled)
}
