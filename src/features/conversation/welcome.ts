import { splitThinkResult } from '@/features/answers/answerText'
import { resultOf } from './messageText'
import type { Conversation } from './types'

/** A welcome is over when nothing more has come for so long, in milliseconds. */
const PAUSE = 800

/** The service sends the next words, or the whole text up to them; and it repeats itself. */
const joined = (known: string, next: string): string =>
  next.startsWith(known) ? next : known.startsWith(next) ? known : known + next

const findWelcome = ({ messages }: Conversation) => messages.find(({ origin }) => origin === 'welcome')

export function endWelcome(conversation: Conversation): void {
  const welcome = findWelcome(conversation)
  if (welcome) conversation.turnOf(welcome)!.state = 'over'
}

/** The agent greets the user in an empty conversation; in any other it comes too late. */
export function addWelcome(words: string, conversation: Conversation): void {
  const welcome = findWelcome(conversation)
  if (!words || conversation.activities.size || conversation.messages.some(message => message !== welcome)) return
  const message = welcome ?? conversation.lastTurn.add({ origin: 'welcome', parts: [] })
  const known = resultOf(message)
  const text = joined(known, words)
  message.parts = [{ kind: 'answer', ...splitThinkResult(''), resultContent: text }]
  const turn = conversation.turnOf(message)!
  Object.assign(turn, { state: 'answering', writes: message.id })
  setTimeout(() => {
    const isSame = message.parts.some(part => part.kind === 'answer' && part.resultContent === text)
    if (isSame) turn.state = 'over'
  }, PAUSE)
}
