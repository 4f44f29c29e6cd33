import { answerTextOf } from '@/features/conversation/messageText'
import type { Message, NewMessage, Part, PartKind } from '@/features/conversation/types'

/*
 * What the server has stored of a conversation meets what the phone shows of it:
 *
 * - The server's order holds. So do its words, where both have a message.
 * - A message that both have stays the same object and keeps what the server does not store of it: cards that the user fills in,
 *   and whether an order is paid.
 * - What only the server has comes in.
 * - What only the phone has stays behind the same message as before if the server does not store such things, or has yet to
 *   store it. Otherwise the server has it in other words, and the phone's go.
 */

/** What the server stores of the AI's messages. All else is known to the phone alone, such as a card that the user fills in. */
const STORED_KINDS: readonly PartKind[] = [
  'answer',
  'pictures',
  'video',
  'items',
  'task',
  'order',
  'company',
  'analysis',
  'debateReport',
  'invitation',
]
const isStored = ({ kind }: Part): boolean => STORED_KINDS.includes(kind)
const isQuestion = ({ role }: NewMessage): boolean => role === 'user'
/** An answer, or why there is none. */
const isReply = ({ parts, origin }: NewMessage): boolean =>
  origin !== 'proactive' && parts.some(part => part.kind === 'answer' || ('retry' in part && part.retry))

/** How many records the server keeps of a message. That a debate has ended is one of its own, before the report. */
export function recordsOf({ role, parts, origin }: NewMessage): number {
  if (role === 'user') return 1
  if (origin === 'welcome' || !parts.some(isStored)) return 0
  return parts.some(({ kind }) => kind === 'debateReport') ? 2 : 1
}

/** Whether something would be lost with the phone's message, though the server had its words. */
const isMoreThanStored = (message: NewMessage): boolean =>
  !recordsOf(message) || (message.role === 'ai' && message.parts.some(part => !isStored(part) && part.kind !== 'text'))

/** Of an order, what stays the same: the phone also knows what the wallet holds now, and whether it is paid. */
const lastingDetails = (part: Part): unknown =>
  part.kind === 'order' ? [part.kind, part.order.bizType, part.order.name, part.order.price] : part

/** The same for a message on the phone and on the server. Neither knows the other's ids. */
function wordsOf({ role, parts, sent }: NewMessage): string {
  if (role === 'user') return role + (sent?.text || answerTextOf({ parts }))
  // The words of an analysis change with each step and version, its task does not.
  const analysis = parts.find(part => part.kind === 'analysis')?.analysis
  if (analysis?.taskId) return role + analysis.taskId
  const stored = parts.filter(isStored)
  return role + (answerTextOf({ parts: stored }) || JSON.stringify(stored.map(lastingDetails)))
}

/** The shown message for each stored one that the phone has, too. Of several with the same words, the first are the same. */
function findPairs(shown: readonly Message[], stored: readonly Message[]): Map<Message, Message> {
  const byWords = new Map<string, Message[]>()
  for (const message of shown) {
    const words = wordsOf(message)
    byWords.set(words, [...(byWords.get(words) ?? []), message])
  }
  const pairs = new Map<Message, Message>()
  for (const message of stored) {
    const pair = byWords.get(wordsOf(message))?.shift()
    if (pair) pairs.set(message, pair)
  }
  return pairs
}

/**
 * Gives a shown message what the server has stored of it. Where nothing is new, nothing is drawn anew. `wasCut`: the phone had not
 * heard all of it, and the notice that says so has to go.
 */
function update(shown: Message, { parts }: Message, wasCut = false): void {
  const order = shown.parts.find(({ kind }) => kind === 'order')
  const known = parts.map(part => (order && part.kind === 'order' ? order : part))
  const own = shown.parts.filter(part => !isStored(part) && !parts.some(({ kind }) => kind === part.kind))
  const lasting = wasCut ? own.filter(({ kind }) => kind !== 'notice') : own
  const next = isQuestion(shown) ? parts : [...known, ...lasting]
  if (JSON.stringify(next) !== JSON.stringify(shown.parts)) shown.parts = next
}

/** A message that both have, and what each has behind it, up to the next such one. Before the first of them there is none. */
interface Stretch {
  shared?: Message
  onlyShown: Message[]
  onlyStored: Message[]
}

/** The conversation in the server's order. `pairs`: the shown message for each stored one that the phone has, too. */
function stretchesOf(shown: readonly Message[], stored: readonly Message[], pairs: ReadonlyMap<Message, Message>): Stretch[] {
  const beginning: Stretch = { onlyShown: [], onlyStored: [] }
  const byShared = new Map([...pairs.values()].map(shared => [shared, { shared, onlyShown: [], onlyStored: [] } as Stretch]))
  let current = beginning
  for (const message of shown) {
    const next = byShared.get(message)
    if (next) current = next
    else current.onlyShown.push(message)
  }
  const stretches = [beginning]
  for (const message of stored) {
    const pair = pairs.get(message)
    if (pair) stretches.push(byShared.get(pair)!)
    else stretches.at(-1)!.onlyStored.push(message)
  }
  return stretches
}

/** The phone may have heard only the beginning of an answer, or why there was none. The stored one takes the place of that. */
function completeAnswer({ shared, onlyShown, onlyStored }: Stretch): Stretch {
  const heard = onlyShown.find(message => isQuestion(message) || isReply(message))
  const whole = onlyStored.find(isReply)
  if (!shared || !isQuestion(shared) || !heard || isQuestion(heard) || !whole) return { shared, onlyShown, onlyStored }
  update(heard, whole, true)
  return {
    shared,
    onlyShown: onlyShown.filter(message => message !== heard),
    onlyStored: onlyStored.map(message => (message === whole ? heard : message)),
  }
}

/** What only the phone has and the server lacks. */
function unstored({ onlyShown, onlyStored }: Stretch, isLast: boolean): Message[] {
  // The server has yet to store what stands behind its last message.
  if (isLast && !onlyStored.length) return onlyShown
  // It may have changed the words of questions: the first ones here are those that it has. The next was never sent, or is to be
  // stored yet, and so is all that follows.
  const reworded = onlyStored.filter(isQuestion).length
  const next = onlyShown.filter(isQuestion)[reworded]
  const since = next ? onlyShown.indexOf(next) : onlyShown.length
  return onlyShown.filter((message, index) => index >= since || isMoreThanStored(message))
}

const companiesIn = (messages: readonly Message[]) =>
  messages.flatMap(({ parts }) => parts.filter(part => part.kind === 'company'))

const orderedCompanies = (messages: readonly Message[]): string[] =>
  companiesIn(messages).flatMap(({ isOrdered, company }) => (isOrdered ? company.name : []))

/** Until the work begins, only the phone knows that a report is paid for. The first mention of its company tells. */
function markOrdered(messages: readonly Message[], names: readonly string[]): void {
  for (const name of names) {
    const first = companiesIn(messages).find(({ company }) => company.name === name)
    if (first && !first.task) first.isOrdered = true
  }
}

/** The messages of a conversation, by the rules at the top of this file. */
export function mergeStored(shown: readonly Message[], stored: readonly Message[]): Message[] {
  if (!shown.length) return [...stored]
  const ordered = orderedCompanies(shown)
  const pairs = findPairs(shown, stored)
  pairs.forEach((pair, message) => update(pair, message))
  const stretches = stretchesOf(shown, stored, pairs).map(completeAnswer)
  const merged = stretches.flatMap(stretch => [
    ...(stretch.shared ? [stretch.shared] : []),
    ...stretch.onlyStored,
    ...unstored(stretch, stretch === stretches.at(-1)),
  ])
  markOrdered(merged, ordered)
  return merged
}
