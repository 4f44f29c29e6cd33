import { computed, ref, watch } from 'vue'
import { sendProactiveMessage } from '@/api/secretary'
import { session } from '@/core/session'
import { SECRETARY_MEMORY_ID } from '@/features/conversation/stored/fetchStored'
import type { ConversationPage } from '@/features/conversation/types'
import { onPageHide, onPageShow } from '@/platform/pages'

const MOST_POLLS = 3

/** Gives the secretary the chance to speak first while the user reads its conversation and does nothing. */
export function useSecretaryPoll(talk: ConversationPage): void {
  const isInFront = ref(false)
  const polls = ref(0)
  const isShown = computed(() => isInFront.value && talk.conversation.id === SECRETARY_MEMORY_ID)
  onPageShow(() => (isInFront.value = true))
  onPageHide(() => (isInFront.value = false))
  watch(isShown, () => (polls.value = 0))

  async function poll() {
    polls.value++
    if (await sendProactiveMessage()) talk.reload()
  }
  watch(
    // Writing puts it off.
    [() => isShown.value && !talk.canStop && polls.value < MOST_POLLS, polls, () => talk.draft.text],
    ([isDue], _, onCleanup) => {
      if (!isDue) return
      const timer = setTimeout(() => poll().catch(() => undefined), session.secretarySeconds * 1000)
      onCleanup(() => clearTimeout(timer))
    },
  )
}
