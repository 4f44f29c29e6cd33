import { storage } from '@/platform/storage'
import type { Conversation } from '@/features/conversation/types'

/** A question that gets no answer any more: the user has stopped it, or something else came in its place. */
interface Ending {
  mark: string
  /** What was stopped may have been paid for, and can be asked for again. */
  isWanted: boolean
}

/** The last ones. */
const KEY = 'endedQuestions'
const MOST = 10

const endings = (): Ending[] => storage.get<Ending[]>(KEY) ?? []
/** Tells the last question of a conversation from all others. */
export const markOf = ({ id, messages }: Conversation): string =>
  id + messages.findLast(({ role }) => role === 'user')?.sent?.text

const othersThan = (mark: string): Ending[] => endings().filter(known => known.mark !== mark)

/** How the last question of the conversation has ended, if it has. */
export const endingOf = (conversation: Conversation): Ending | undefined =>
  endings().find(({ mark }) => mark === markOf(conversation))

/** Outlives the app. */
export function noteEnding(conversation: Conversation, isWanted: boolean): void {
  const mark = markOf(conversation)
  storage.set(KEY, [...othersThan(mark), { mark, isWanted }].slice(-MOST))
}

/** The last question is being answered. */
export function forgetEnding(conversation: Conversation): void {
  storage.set(KEY, othersThan(markOf(conversation)))
}
