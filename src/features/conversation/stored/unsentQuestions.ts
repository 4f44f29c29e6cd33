import { getConversationLogList } from '@/api/conversations'
import { fieldsOf } from '@/core/answer'
import { session } from '@/core/session'
import { storage } from '@/platform/storage'
import type { AgentPrompt } from '@/realtime/agentFrames'
import type {
  Conversation,
  ConversationPage,
  Message,
  NewMessage,
  SentQuestion,
  StoredEntry,
} from '@/features/conversation/types'

/** A question that the agent service may not have. It outlives the app and the session, and never goes out by itself. */
interface UnsentQuestion {
  memoryId: string
  asked: SentQuestion
  /** How often it stood in the conversation by then: the same may have been asked before. */
  times: number
  since: number
}

/** Nobody asks on after so long, in milliseconds. */
const LIFETIME = 86_400_000
/** Unsent questions, by account. */
const KEY = 'kept:unsentQuestions'
const ofAll = () => fieldsOf(storage.get(KEY))

/** The oldest first. */
const unsentQuestions = (): UnsentQuestion[] =>
  ((ofAll()[session.accountId] ?? []) as UnsentQuestion[]).filter(({ since }) => Date.now() - since < LIFETIME)

const timesAsked = (messages: readonly NewMessage[], text: string): number =>
  messages.filter(({ sent }) => sent?.text === text).length

function keepOnly(counts: (question: UnsentQuestion) => boolean, ...added: UnsentQuestion[]): void {
  const left = [...unsentQuestions().filter(counts), ...added]
  storage.set(KEY, { ...ofAll(), [session.accountId]: left.length ? left : undefined })
}

/** Call the answer as soon as the service gives a sign of the question, or the user has given it up. */
export function keepUntilTaken({ id: memoryId, messages }: Conversation, asked: SentQuestion): () => void {
  const times = timesAsked(messages, asked.text)
  const isOther = (known: UnsentQuestion) =>
    known.memoryId !== memoryId || known.asked.text !== asked.text || known.times !== times
  let isKept = times > 0
  if (isKept) keepOnly(isOther, { memoryId, asked, times, since: Date.now() })
  return () => {
    if (isKept) keepOnly(isOther)
    isKept = false
  }
}

export const forgetUnsent = ({ id }: Pick<Conversation, 'id'>): void => keepOnly(({ memoryId }) => memoryId !== id)

/** The talk that began with a question to one of these agents and has never reached them. Nothing in the history leads there. */
export async function findUnsentTalk(...agents: AgentPrompt['type'][]): Promise<StoredEntry | undefined> {
  const asked = unsentQuestions().filter(({ asked: { prompt } }) => agents.includes(prompt?.type))
  const log = asked.length ? await getConversationLogList() : []
  const found = asked.findLast(({ memoryId }) => !log.some(known => known.memoryId === memoryId))
  return found && { memoryId: found.memoryId, contents: [] }
}

/** For a page that opens with nothing else to show. */
export async function openUnsentTalk(talk: ConversationPage, ...agents: AgentPrompt['type'][]): Promise<void> {
  const { conversation } = talk
  const unsent = await findUnsentTalk(...agents).catch(() => undefined)
  if (unsent && talk.conversation === conversation && !conversation.messages.length) await talk.open(unsent)
}

/** The service had them after all. */
export const forgetStored = (id: string, stored: readonly NewMessage[]): void =>
  keepOnly(({ memoryId, asked, times }) => memoryId !== id || timesAsked(stored, asked.text) < times)

/** Unsent questions that a restart of the app has taken from the screen. */
export const missingQuestions = ({ id, messages }: Conversation): SentQuestion[] =>
  unsentQuestions()
    .filter(({ memoryId, asked, times }) => memoryId === id && timesAsked(messages, asked.text) < times)
    .map(({ asked }) => asked)

/** The user's messages that the service does not count. */
export const unsentMessages = ({ id, messages }: Conversation): (Message | undefined)[] =>
  unsentQuestions()
    .filter(({ memoryId }) => memoryId === id)
    .map(({ asked, times }) => messages.filter(({ sent }) => sent?.text === asked.text)[times - 1])
