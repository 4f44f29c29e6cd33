import { computed } from 'vue'
import { ownUnsent } from '@/features/chats/unsent'
import type { Peer } from './contact'

/** Drafts by conversation. */
const drafts = ownUnsent<Readonly<Record<string, string>>>('drafts', {})

/** What was written and not sent is still there when the user comes back. */
export const useDraft = ({ conversationID }: Peer) =>
  computed({
    get: () => drafts.value[conversationID] ?? '',
    set(text) {
      const { [conversationID]: _, ...others } = drafts.value
      drafts.value = text ? { ...others, [conversationID]: text } : others
    },
  })
