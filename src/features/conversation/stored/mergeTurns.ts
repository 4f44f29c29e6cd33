import { isRunningTask } from '@/core/executionRecords'
import { answerTextOf } from '@/features/conversation/messageText'
import { isFollowed } from '@/features/conversation/turnState'
import type { Message, NewMessage, Part, PartKind, Turn } from '@/features/conversation/types'
import { identityOf } from './identity'

/*
 * What the server has stored of a conversation meets what the phone shows of it, turn by turn, and in each turn reply by reply:
 *
 * - The server's order holds. So do its words, where both have a message.
 * - What both have stays the same object and keeps what the server does not store of it: cards that the user fills in, and whether an
 *   order is paid.
 * - What only the server has comes in.
 * - What only the phone has stays behind the same neighbour as before if the server does not store such things, or has yet to store
 *   it. Otherwise the server has it in other words, and the phone's go.
 */

/** What the server stores of the AI's messages. All else is known to the phone alone, such as a card that the user fills in. */
const STORED_KINDS: readonly PartKind[] = [
  'answer',
  'pictures',
  'video',
  'items',
  'task',
  'order',
  'price',
  'company',
  'analysis',
  'debateReport',
  'invitation',
]
const isStored = ({ kind }: Part): boolean => STORED_KINDS.includes(kind)

/** Something would be lost with the phone's message, though the server had its words. */
const isMoreThanStored = ({ parts, origin }: Message): boolean =>
  origin === 'welcome' || !parts.some(isStored) || parts.some(part => !isStored(part) && part.kind !== 'text')

/** An answer, what it costs, or why there is none. */
const isReply = ({ parts, origin }: Message): boolean =>
  origin !== 'proactive' && parts.some(part => part.kind === 'answer' || part.kind === 'price' || ('retry' in part && part.retry))

/** The same on the phone and on the server. */
function identityOfMessage({ role, parts, sent }: NewMessage): string {
  if (role === 'user') return sent?.text || answerTextOf({ parts })
  const stored = parts.filter(isStored)
  const made = stored.find(({ kind }) => kind === 'analysis')
  return (!made && answerTextOf({ parts: stored })) || stored.map(identityOf).join()
}

/** What the phone has for each stored one. Of several with the same words, the first are the same. */
function findPairs<Item>(shown: readonly Item[], stored: readonly Item[], read: (item: Item) => string): Map<Item, Item> {
  const byWords = new Map<string, Item[]>()
  for (const item of shown) {
    const words = read(item)
    byWords.set(words, [...(byWords.get(words) ?? []), item])
  }
  const pairs = new Map<Item, Item>()
  for (const item of stored) {
    const known = byWords.get(read(item))?.shift()
    if (known) pairs.set(item, known)
  }
  return pairs
}

/** All in the server's order. What only the phone has stays behind the same neighbour. */
function weave<Item>(shown: readonly Item[], stored: readonly Item[], pairs: ReadonlyMap<Item, Item>): Item[] {
  const shared = new Set(pairs.values())
  let neighbour: Item | undefined
  const behind = new Map<Item | undefined, Item[]>([[neighbour, []]])
  for (const item of shown) {
    if (shared.has(item)) behind.set((neighbour = item), [])
    else behind.get(neighbour)!.push(item)
  }
  neighbour = undefined
  const woven: Item[] = []
  for (const item of stored) {
    const known = pairs.get(item)
    if (known) woven.push(...behind.get(neighbour)!)
    woven.push(known ?? item)
    neighbour = known ?? neighbour
  }
  return [...woven, ...behind.get(neighbour)!]
}

/** What the phone knows better: whether something is paid for, and that a task has ended. */
function newerOf(stored: Part, shown: readonly Part[]): Part {
  const known = shown.find(({ kind }) => kind === stored.kind)
  if (known?.kind === 'order') return known
  if (known?.kind === 'company' && stored.kind === 'company' && known.isOrdered && !stored.task)
    return { ...stored, isOrdered: true }
  const hasEnded = known?.kind === 'task' && known.task.status === 1 && stored.kind === 'task' && isRunningTask(stored.task)
  return hasEnded ? known : stored
}

/** What stands in place of an answer that has yet to come, or its beginning. */
const STAND_INS: readonly PartKind[] = ['answer', 'notice', 'price']

/**
 * Gives a shown message what the server has stored of it. Where nothing is new, nothing is drawn anew. `wasCut`: the phone had not
 * heard all of it.
 */
function update(shown: Message, { parts, place }: Message, wasCut = false): void {
  const isOver = (part: Part) => (wasCut ? STAND_INS.includes(part.kind) : isStored(part))
  const own = shown.parts.filter(part => !isOver(part) && !parts.some(({ kind }) => kind === part.kind))
  const next = shown.role === 'user' ? parts : [...parts.map(part => newerOf(part, shown.parts)), ...own]
  if (JSON.stringify(next) !== JSON.stringify(shown.parts)) shown.parts = next
  shown.place = place
}

function mergeReplies(turn: Turn, all: readonly Message[], isLast: boolean): void {
  const stored = all.filter(message => !turn.broken || answerTextOf(message) !== turn.broken)
  const pairs = findPairs(turn.replies, stored, identityOfMessage)
  pairs.forEach((shown, message) => update(shown, message))
  const shared = new Set(pairs.values())
  // The phone may have heard only the beginning of an answer, or why there was none.
  const heard = turn.replies.find(message => !shared.has(message) && isReply(message))
  const whole = stored.find(message => !pairs.has(message) && isReply(message))
  if (heard && whole) {
    update(heard, whole, true)
    pairs.set(whole, heard)
    shared.add(heard)
  }
  const hasNews = stored.some(message => !pairs.has(message))
  const isYetToCome = (message: Message) => (isLast && !hasNews) || (isReply(message) && !stored.some(isReply))
  const lasting = turn.replies.filter(message => shared.has(message) || isMoreThanStored(message) || isYetToCome(message))
  turn.replies = weave(lasting, stored, pairs)
  if (turn.state === 'unheard' && stored.some(({ origin }) => origin !== 'proactive'))
    Object.assign(turn, { state: 'over', endedAt: turn.endedAt ?? Date.now() })
}

/** What the phone has put below another question than the server goes there. */
function moveReplies(stored: readonly Turn[], pairs: ReadonlyMap<Turn, Turn>): void {
  const has = ({ replies }: Turn, words: string) => replies.some(reply => identityOfMessage(reply) === words)
  const strays = [...pairs].flatMap(([turn, from]) =>
    from.replies.flatMap(reply => (has(turn, identityOfMessage(reply)) ? [] : { reply, from, words: identityOfMessage(reply) })),
  )
  for (const turn of stored) {
    const known = pairs.get(turn)
    if (known && isFollowed(known)) continue
    for (const words of turn.replies.map(identityOfMessage)) {
      const stray = known && has(known, words) ? undefined : strays.find(one => one.words === words)
      if (!stray) continue
      strays.splice(strays.indexOf(stray), 1)
      stray.from.replies = stray.from.replies.filter(({ id }) => id !== stray.reply.id)
      known?.replies.push(stray.reply)
    }
  }
}

/** The turns of a conversation, by the rules at the top of this file. */
export function mergeTurns(shown: readonly Turn[], stored: readonly Turn[]): Turn[] {
  const pairs = findPairs(shown, stored, ({ question }) => (question ? `?${identityOfMessage(question)}` : ''))
  const shared = new Set(pairs.values())
  let neighbour: Turn | undefined
  for (const turn of stored) {
    // The server may have changed the words of a question. One that it may not have yet is another one.
    const next = shown[shown.indexOf(neighbour!) + 1]
    if (!pairs.has(turn) && next && !shared.has(next) && next.state !== 'unsent' && next.state !== 'sending') {
      pairs.set(turn, next)
      shared.add(next)
    }
    neighbour = pairs.get(turn) ?? neighbour
  }
  moveReplies(stored, pairs)
  for (const [{ question, replies }, known] of pairs) {
    if (known.question && question) update(known.question, question)
    // The service had it after all.
    if (known.state === 'unsent') known.state = 'over'
    // What is being written comes from the service itself.
    if (!isFollowed(known)) mergeReplies(known, replies, known === shown.at(-1))
  }
  return weave(shown, stored, pairs)
}
