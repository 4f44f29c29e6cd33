import { watch, type Ref } from 'vue'
import type { Page } from '@/platform/pages'
import type { Peer } from './contact'
import type { useChat } from './useChat'

/** Sent as they stand: the first words of a talk about a job. */
const GREETINGS: Readonly<Record<string, string>> = {
  resume: /* sent */ '您好，我看了您的简历，想和您进一步沟通。',
  job: /* sent */ '您好，我对这个职位很感兴趣，想和您聊聊。',
}

/**
 * Says hello once, where somebody comes from a job or a résumé and nothing was said before. Whoever comes by a link finds the
 * words written, to send or not.
 */
export function useGreeting(
  peer: Peer,
  { query, isLinked }: Page,
  { state, messages, say }: ReturnType<typeof useChat>,
  draft: Ref<string>,
): void {
  const text = GREETINGS[query.type?.trim().toLowerCase() ?? '']
  if (!text || peer.isGroup || !peer.fromTalentHireChat) return
  watch(
    () => state.loaded,
    () => {
      if (messages.value.length) return
      if (isLinked) draft.value ||= text
      else say({ type: 'text', content: text })
    },
    { once: true },
  )
}
