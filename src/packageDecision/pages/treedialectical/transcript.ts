import { splitThinkResult } from '@/features/answers/answerText'
import type { NewMessage } from '@/features/conversation/types'

const SPEAKER = /^(?:(AI)|用户|用戶|User): /

/** Reads a conversation that was written down with a blank line before each speaker. */
export const readTranscript = (text: string): NewMessage[] =>
  text.split(/\n\n(?=(?:AI|用户|用戶|User): )/).flatMap((speech): NewMessage[] => {
    const [speaker, isAi] = SPEAKER.exec(speech) ?? []
    if (!speaker) return []
    const said = speech.slice(speaker.length)
    return [
      isAi
        ? { role: 'ai', parts: [{ kind: 'answer', ...splitThinkResult(said) }] }
        : { role: 'user', parts: [{ kind: 'text', text: said }] },
    ]
  })
