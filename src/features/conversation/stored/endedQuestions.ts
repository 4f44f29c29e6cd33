import { storage } from '@/platform/storage'
import type { Conversation } from '@/features/conversation/types'

/** The last questions that get no answer any more: the user has stopped it, or something else came in its place. */
const KEY = 'endedQuestions'
const MOST = 10

const ended = (): string[] => storage.get<string[]>(KEY) ?? []
const markOf = ({ id, messages }: Conversation): string => id + messages.findLast(({ role }) => role === 'user')?.sent?.text

export const awaitsAnswer = (conversation: Conversation): boolean => !ended().includes(markOf(conversation))

/** Outlives the app. */
export function awaitAnswer(conversation: Conversation, isOn: boolean): void {
  const mark = markOf(conversation)
  if (isOn === awaitsAnswer(conversation)) return
  const others = ended().filter(known => known !== mark)
  storage.set(KEY, isOn ? others : [...others, mark].slice(-MOST))
}
