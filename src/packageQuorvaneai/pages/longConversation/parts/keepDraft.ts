import { watch } from 'vue'
import { ownUnsent } from '@/features/chats/unsent'
import type { Draft } from '@/features/conversation/types'
import type { Decision } from '@/features/decisions/useDecision'

const unsent = ownUnsent<Partial<Draft>>('question', {})

/** A look at the tabs, or a restart of the app, takes nothing of what the user is writing. */
export function keepDraft(draft: Draft, decision: Decision): void {
  watch(
    () => ({ text: decision.isUntouched ? '' : draft.text, images: [...draft.images], files: [...draft.files] }),
    written => (unsent.value = written),
  )
}

/** For whoever comes back without another question. */
export const restoreDraft = (draft: Draft) => Object.assign(draft, unsent.value)
