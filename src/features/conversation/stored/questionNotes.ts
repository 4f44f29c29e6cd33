import { storage } from '@/platform/storage'
import type { Conversation } from '@/features/conversation/types'

/** Of so many questions something is remembered. */
const MOST = 10

/** Tells the last question of a conversation from all others. */
const markOf = ({ id, messages }: Conversation): string => id + messages.findLast(({ role }) => role === 'user')?.sent?.text

/** What the phone notes of the last question of a conversation, and the server does not know. It outlives the app. */
export function questionNotes<Note extends object>(key: string) {
  const notes = () => storage.get<(Note & { mark: string })[]>(key) ?? []
  return {
    of(conversation: Conversation): Note | undefined {
      const mark = markOf(conversation)
      return notes().find(known => known.mark === mark)
    },
    /** Without a note, nothing is remembered of it. */
    set(conversation: Conversation, note?: Note): void {
      const mark = markOf(conversation)
      const others = notes().filter(known => known.mark !== mark)
      storage.set(key, note ? [...others, { ...note, mark }].slice(-MOST) : others)
    },
  }
}

/**
 * Questions that get no answer any more: the user has stopped them, or something else came in their place. `isWanted`: the answer may
 * have been paid for, and can be asked for again.
 */
export const endings = questionNotes<{ isWanted: boolean }>('endedQuestions')
