import { fieldsOf } from '@/core/answer'
import { LONG_CONVERSATION_PAGE } from '@/core/navigation'
import { session } from '@/core/session'
import type { Conversation, Message, Part, SentQuestion, Turn } from '@/features/conversation/types'
import { parseUserMessage, partsOfDraft } from '@/features/conversation/userMessage'
import { storage } from '@/platform/storage'
import { timesAsked, timesUntil } from './identity'

/** What the phone knows of a turn and the server may not. It outlives the app and the session. */
export interface KeptTurn {
  memoryId: string
  /** The address of the page that it was asked on. */
  page: string
  asked: SentQuestion
  /** What the user sees of the question. */
  parts: Part[]
  /** How often it stood in the conversation by then: the same may have been asked before. */
  times: number
  since: number
  /** `unsent`: it never goes out by itself, only at the user's word. `stopped`: nobody waits for an answer. */
  state?: 'unsent' | 'stopped'
  /** The answer was stopped though it may have been paid for, and can be asked for again. */
  isWanted?: boolean
  /** How the answer begins, where another question was asked meanwhile: see `homesOfAnswers`. */
  begins?: string
  /** Those by which the user goes on with the agent, as JSON. */
  cards?: string
}

/** Nobody asks on after so long, in milliseconds. */
const LIFETIME = 86_400_000
/** Of so many questions that the service has something is remembered. */
const MOST = 20
/** By account. Older versions kept nothing but unsent questions, and less of them. */
const KEY = 'kept:unsentQuestions'
const ofAll = () => fieldsOf(storage.get(KEY))

const isUnsent = ({ state }: KeptTurn): boolean => state === 'unsent'
const saysNothing = ({ state, begins, cards }: KeptTurn): boolean => [state, begins, cards].every(word => word === undefined)
const isSame = (one: KeptTurn, other: KeptTurn): boolean =>
  one.memoryId === other.memoryId && one.asked.text === other.asked.text && one.times === other.times

/** The oldest first. */
export const keptTurns = (): KeptTurn[] =>
  ((ofAll()[session.accountId] ?? []) as (KeptTurn & { isGivenUp?: true })[])
    .map(({ isGivenUp, ...turn }) => ({
      ...turn,
      state: saysNothing(turn) ? (isGivenUp ? ('stopped' as const) : ('unsent' as const)) : turn.state,
      page: turn.page ?? LONG_CONVERSATION_PAGE,
      parts: turn.parts ?? partsOfDraft(parseUserMessage(turn.asked.text)),
    }))
    .filter(turn => !isUnsent(turn) || Date.now() - turn.since < LIFETIME)

function save(turns: readonly KeptTurn[]): void {
  const telling = turns.filter(turn => !saysNothing(turn))
  const newest = telling.filter(turn => !isUnsent(turn)).slice(-MOST)
  const left = telling.filter(turn => isUnsent(turn) || newest.includes(turn))
  storage.set(KEY, { ...ofAll(), [session.accountId]: left.length ? left : undefined })
}

/** A turn of which nothing is known yet. */
function blankOf(conversation: Conversation, turn: Turn): KeptTurn | undefined {
  const { id: memoryId, page = LONG_CONVERSATION_PAGE } = conversation
  if (!turn.question?.sent) return undefined
  const { sent: asked, parts } = turn.question
  return { memoryId, page, asked, parts, times: timesUntil(turn, conversation, asked.text), since: Date.now() }
}

export function keptOf(conversation: Conversation, turn: Turn): KeptTurn | undefined {
  const blank = blankOf(conversation, turn)
  return blank && keptTurns().find(kept => isSame(kept, blank))
}

/** Remembers this, beside what is known of the turn already. */
export function keep(conversation: Conversation, turn: Turn, news: Partial<KeptTurn>): void {
  const blank = blankOf(conversation, turn)
  if (!blank) return
  const turns = keptTurns()
  const known = turns.find(kept => isSame(kept, blank))
  const next = { ...blank, ...known, ...news }
  if (known) save(turns.map(kept => (kept === known ? next : kept)))
  else if (!saysNothing(next)) save([...turns, next])
}

/** Keeps a question as unsent. Call the answer as soon as the service gives a sign of this very one. */
export function keepUntilTaken(conversation: Conversation, asked: SentQuestion, turn = conversation.lastTurn): () => void {
  turn.state = 'sending'
  keep(conversation, turn, { state: 'unsent', asked, since: Date.now() })
  return () => {
    if (turn.state !== 'sending' && turn.state !== 'unsent') return
    turn.state = turn.state === 'sending' ? 'answering' : 'over'
    keep(conversation, turn, { state: undefined })
  }
}

/** No answer is to come any more. */
export function endTurn(conversation: Conversation, turn: Turn, isWanted = false): void {
  turn.state = 'stopped'
  keep(conversation, turn, { state: 'stopped', isWanted })
}

/** The user no longer wants to ask the unsent questions of a conversation, or the service had them after all. */
export const forgetUnsent = ({ id }: Pick<Conversation, 'id'>, stored?: readonly Pick<Message, 'sent'>[]): void =>
  save(
    keptTurns().map(turn => {
      const isMeant = turn.memoryId === id && isUnsent(turn)
      const isOver = isMeant && (!stored || timesAsked(stored, turn.asked.text) >= turn.times)
      return isOver ? { ...turn, state: turn.isWanted ? 'stopped' : undefined } : turn
    }),
  )
