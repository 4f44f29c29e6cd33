import { getConversationLogList } from '@/api/conversations'
import { fieldsOf } from '@/core/answer'
import { LONG_CONVERSATION_PAGE } from '@/core/navigation'
import { session } from '@/core/session'
import { openPage, pageUrl, parsePageUrl, usePage, type Page } from '@/platform/pages'
import { storage } from '@/platform/storage'
import type {
  Conversation,
  ConversationPage,
  Message,
  NewMessage,
  Part,
  SentQuestion,
  StoredEntry,
} from '@/features/conversation/types'
import { parseUserMessage, partsOfDraft } from '@/features/conversation/userMessage'

/** A question that the agent service may not have. It outlives the app and the session, and never goes out by itself. */
export interface UnsentQuestion {
  memoryId: string
  /** The address of the page that it was asked on. */
  page: string
  asked: SentQuestion
  /** What the user sees of it. */
  parts: Part[]
  /** How often it stood in the conversation by then: the same may have been asked before. */
  times: number
  since: number
  /** The user has stopped it, and is not reminded of it. */
  isGivenUp?: true
}

/** Nobody asks on after so long, in milliseconds. */
const LIFETIME = 86_400_000
/** Unsent questions, by account. */
const KEY = 'kept:unsentQuestions'
const ofAll = () => fieldsOf(storage.get(KEY))

/** The oldest first. */
const unsentQuestions = (): UnsentQuestion[] =>
  ((ofAll()[session.accountId] ?? []) as UnsentQuestion[])
    .filter(({ since }) => Date.now() - since < LIFETIME)
    // Older versions kept less of them.
    .map(question => ({
      ...question,
      page: question.page ?? LONG_CONVERSATION_PAGE,
      parts: question.parts ?? partsOfDraft(parseUserMessage(question.asked.text)),
    }))

const wantedQuestions = (): UnsentQuestion[] => unsentQuestions().filter(({ isGivenUp }) => !isGivenUp)

export const timesAsked = (messages: readonly NewMessage[], text: string): number =>
  messages.filter(({ sent }) => sent?.text === text).length

function keepOnly(counts: (question: UnsentQuestion) => boolean, ...added: UnsentQuestion[]): void {
  const left = [...unsentQuestions().filter(counts), ...added]
  storage.set(KEY, { ...ofAll(), [session.accountId]: left.length ? left : undefined })
}

const othersThan =
  ({ memoryId, asked, times }: Pick<UnsentQuestion, 'memoryId' | 'asked' | 'times'>) =>
  (known: UnsentQuestion): boolean =>
    known.memoryId !== memoryId || known.asked.text !== asked.text || known.times !== times

/** Call the answer as soon as the service gives a sign of this very question. */
export function keepUntilTaken(
  { id: memoryId, page = LONG_CONVERSATION_PAGE, messages }: Conversation,
  asked: SentQuestion,
): () => void {
  const question = { memoryId, asked, times: timesAsked(messages, asked.text) }
  const shown = messages.findLast(({ sent }) => sent?.text === asked.text)
  let isKept = !!shown
  if (shown) keepOnly(othersThan(question), { ...question, page, parts: shown.parts, since: Date.now() })
  return () => {
    if (isKept) keepOnly(othersThan(question))
    isKept = false
  }
}

/** The service has the last question: something has come in place of its answer. */
export function forgetLastUnsent({ id: memoryId, messages }: Conversation): void {
  const asked = messages.findLast(({ sent }) => sent)?.sent
  if (asked) keepOnly(othersThan({ memoryId, asked, times: timesAsked(messages, asked.text) }))
}

/** The user no longer wants an answer to it. */
export function giveUpUnsent({ id }: Conversation, text: string): void {
  const given = unsentQuestions().findLast(({ memoryId, asked }) => memoryId === id && asked.text === text)
  if (given) keepOnly(othersThan(given), { ...given, isGivenUp: true })
}

export const forgetUnsent = ({ id }: Pick<Conversation, 'id'>): void => keepOnly(({ memoryId }) => memoryId !== id)

/** The address by which a page is told from others, without what it was opened for. */
export const addressOf = ({ route, query }: Page): string => pageUrl(route, { type: query.type })

/** The last unsent question of each talk, the newest first. */
export const unsentTalks = (): UnsentQuestion[] =>
  [...new Map(wantedQuestions().map(question => [question.memoryId, question])).values()].sort(
    (one, other) => other.since - one.since,
  )

/** Opens a talk with an unsent question on the page that knows how to ask it. */
export function openPageOfUnsent({ page, memoryId }: UnsentQuestion): boolean {
  const { route, query } = parsePageUrl(page)
  return openPage(pageUrl(route, { ...query, unsentIn: memoryId }))
}

/**
 * The talk with an unsent question that a page opens with: the one that the user has chosen, else one that began there and has never
 * reached the service.
 */
export async function findUnsentTalk(page: Page): Promise<StoredEntry | undefined> {
  const { unsentIn } = page.query
  const asked = wantedQuestions().filter(question =>
    unsentIn ? question.memoryId === unsentIn : question.page === addressOf(page),
  )
  if (!asked.length) return undefined
  // What the user has chosen is also shown without a line.
  const log = await getConversationLogList().catch(failure => (unsentIn ? [] : Promise.reject(failure)))
  const stored = log.find(({ memoryId }) => memoryId === unsentIn)
  const found = asked.findLast(({ memoryId }) => !log.some(known => known.memoryId === memoryId))
  return stored ?? (found && { memoryId: found.memoryId, contents: [] })
}

/** For a page that opens with nothing else to show. */
export async function openUnsentTalk(talk: ConversationPage): Promise<void> {
  const { conversation } = talk
  const unsent = await findUnsentTalk(usePage()).catch(() => undefined)
  const isUntouched = talk.conversation === conversation && !conversation.messages.some(({ role }) => role === 'user')
  if (unsent && isUntouched) await talk.open(unsent)
}

/** The service had them after all. */
export const forgetStored = (id: string, stored: readonly NewMessage[]): void =>
  keepOnly(({ memoryId, asked, times }) => memoryId !== id || timesAsked(stored, asked.text) < times)

/** Unsent questions that a restart of the app has taken from the screen. */
export const missingQuestions = ({ id, messages }: Conversation): NewMessage[] =>
  wantedQuestions()
    .filter(({ memoryId, asked, times }) => memoryId === id && timesAsked(messages, asked.text) < times)
    .map(({ asked, parts }) => ({ role: 'user', parts, sent: asked }))

const messagesOf = ({ id, messages }: Conversation, questions: UnsentQuestion[]): Message[] =>
  questions
    .filter(({ memoryId }) => memoryId === id)
    .flatMap(({ asked, times }) => messages.filter(({ sent }) => sent?.text === asked.text)[times - 1] ?? [])

/** The user's messages that the service does not count. */
export const uncountedMessages = (conversation: Conversation): Message[] => messagesOf(conversation, unsentQuestions())

/** Those of them that the user has not stopped. */
export const unsentMessages = (conversation: Conversation): Message[] => messagesOf(conversation, wantedQuestions())

/** Below the question stands neither an answer nor why there is none. */
export const isIgnoredIn =
  ({ messages }: Conversation) =>
  (question: Message): boolean =>
    messages[messages.indexOf(question) + 1]?.role !== 'ai'
