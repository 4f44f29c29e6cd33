import { answerTextOf } from '@/features/conversation/messageText'
import type { Message, NewMessage, Part, PartKind } from '@/features/conversation/types'

/** What the server keeps of the AI. All else is known to the phone alone, such as a card that the user fills in. */
const KEPT: readonly PartKind[] = [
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
const isKept = ({ kind }: Part): boolean => KEPT.includes(kind)
const isQuestion = ({ role }: NewMessage): boolean => role === 'user'
/** An answer, or why there is none. */
const isReply = ({ parts }: NewMessage): boolean => parts.some(part => part.kind === 'answer' || ('retry' in part && part.retry))

/** How many records the server keeps of a message. That a debate has ended is one of its own, before the report. */
export function recordsOf({ role, parts, origin }: NewMessage): number {
  if (role === 'user') return 1
  if (origin === 'welcome' || !parts.some(isKept)) return 0
  return parts.some(({ kind }) => kind === 'debateReport') ? 2 : 1
}

/** The phone knows more of it than the server. */
const hasOwn = (message: NewMessage): boolean =>
  !recordsOf(message) || (message.role === 'ai' && message.parts.some(part => !isKept(part) && part.kind !== 'text'))

/** The phone knows more of an order than the server: what the wallet holds now, and that it is paid. */
const detailsOf = (part: Part): unknown =>
  part.kind === 'order' ? [part.kind, part.order.bizType, part.order.name, part.order.price] : part

/** Tells a message from others, also when the server has stored it with other details than it came with. */
function wordsOf({ role, parts, sent }: NewMessage): string {
  if (role === 'user') return role + (sent?.text || answerTextOf({ parts }))
  const kept = parts.filter(isKept)
  return role + (answerTextOf({ parts: kept }) || JSON.stringify(kept.map(detailsOf)))
}

/** Pairs the shown messages with the same ones in `stored`. */
function findPairs(shown: readonly Message[], stored: readonly Message[]): Map<Message, Message> {
  const known = new Map<string, Message[]>()
  for (const message of shown) {
    const words = wordsOf(message)
    known.set(words, [...(known.get(words) ?? []), message])
  }
  const pairs = new Map<Message, Message>()
  for (const message of stored) {
    const pair = known.get(wordsOf(message))?.shift()
    if (pair) pairs.set(message, pair)
  }
  return pairs
}

/** Each of the messages that `counts`, and those behind it up to the next one. */
function following(messages: readonly Message[], counts: (message: Message) => boolean): Map<Message | undefined, Message[]> {
  let others: Message[] = []
  const all = new Map<Message | undefined, Message[]>([[undefined, others]])
  for (const message of messages) {
    if (counts(message)) all.set(message, (others = []))
    else others.push(message)
  }
  return all
}

/** Takes over what the server knows of a message, and keeps the rest. An answer that has come after all needs no excuse. */
function update(shown: Message, { parts }: Message, isAnswered = false): Message {
  const isOwn = (part: Part) =>
    !isKept(part) && !parts.some(({ kind }) => kind === part.kind) && !(isAnswered && part.kind === 'notice')
  const order = shown.parts.find(({ kind }) => kind === 'order')
  const news = parts.map(part => (order && part.kind === 'order' ? order : part))
  const next = shown.role === 'user' ? parts : [...news, ...shown.parts.filter(isOwn)]
  if (JSON.stringify(next) !== JSON.stringify(shown.parts)) shown.parts = next
  return shown
}

const companiesIn = (messages: readonly Message[]) =>
  messages.flatMap(({ parts }) => parts.filter(part => part.kind === 'company'))

/**
 * The messages of a conversation in the server's order, with all that only the phone knows behind what it followed. Those that
 * both have stay the same objects.
 */
export function mergeStored(shown: readonly Message[], stored: readonly Message[]): Message[] {
  if (!shown.length) return [...stored]
  const ordered = companiesIn(shown).flatMap(({ isOrdered, company }) => (isOrdered ? company.name : []))
  const pairs = findPairs(shown, stored)
  const known = new Set(pairs.values())
  const shownBehind = following(shown, message => known.has(message))

  const merged = [...following(stored, message => pairs.has(message))].flatMap(([message, news]) => {
    const pair = message && update(pairs.get(message)!, message)
    const others = shownBehind.get(pair)!
    // The phone may have heard the beginning of an answer, or nothing.
    const reply = pair?.role === 'user' ? others.find(other => isQuestion(other) || isReply(other)) : undefined
    const answer = reply?.role === 'ai' ? news.find(isReply) : undefined

    // Some questions may be stored in other words. Those beyond their number have yet to be stored, as has all behind the end.
    let asked = message === stored.at(-1) ? -1 : news.filter(isQuestion).length
    const rest = others.filter(other => {
      if (isQuestion(other)) asked--
      return asked < 0 || hasOwn(other)
    })
    return [
      ...(pair ? [pair] : []),
      ...news.map(added => (added === answer ? update(reply!, added, true) : added)),
      ...(answer ? rest.filter(other => other !== reply) : rest),
    ]
  })
  // Until the work begins, only the phone knows that a report is paid for. The first mention of its company tells.
  for (const name of ordered) {
    const first = companiesIn(merged).find(({ company }) => company.name === name)
    if (first && !first.task) first.isOrdered = true
  }
  return merged
}
