import { computed, reactive } from 'vue'
import { onSessionEnd } from '@/core/session'
import type { Peer } from './contact'

/** By conversation. */
const drafts = reactive(new Map<string, string>())
onSessionEnd(() => drafts.clear())

/** What was written and not sent is still there when the user comes back. */
export const useDraft = ({ conversationID }: Peer) =>
  computed({
    get: () => drafts.get(conversationID) ?? '',
    set: text => void drafts.set(conversationID, text),
  })
