import { watch } from 'vue'
import { imService } from '@/im/service'
import type { Peer } from './contact'
import type { useChat } from './useChat'

/** Sent as they stand: the first words of a talk about a job. */
const GREETINGS: Readonly<Record<string, string>> = {
  resume: /* sent */ '您好，我看了您的简历，想和您进一步沟通。',
  job: /* sent */ '您好，我对这个职位很感兴趣，想和您聊聊。',
}

/** Says hello once, where somebody comes from a job or a résumé and nothing was said before. */
export function useGreeting(peer: Peer, kind: string | undefined, { state, messages, say }: ReturnType<typeof useChat>): void {
  const text = GREETINGS[kind?.trim().toLowerCase() ?? '']
  if (!text || peer.isGroup || !peer.fromTalentHireChat) return
  watch(
    () => state.loaded,
    () => {
      if (messages.value.length) return
      say({ type: 'text', content: text }, (to, type) => imService.sendTextMessage(to, type, text))
    },
    { once: true },
  )
}
