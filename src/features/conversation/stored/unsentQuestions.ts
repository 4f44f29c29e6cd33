import { getConversationLogList } from '@/api/conversations'
import type { ConversationPage, StoredEntry } from '@/features/conversation/types'
import { openPage, pageUrl, parsePageUrl, usePage, type Page } from '@/platform/pages'
import { keptTurns, type KeptTurn } from './keptTurns'

const unsentQuestions = (): KeptTurn[] => keptTurns().filter(({ state }) => state === 'unsent')

/** The address by which a page is told from others, without what it was opened for. */
export const addressOf = ({ route, query }: Page): string => pageUrl(route, { type: query.type })

/** The last unsent question of each talk, the newest first. */
export const unsentTalks = (): KeptTurn[] =>
  [...new Map(unsentQuestions().map(question => [question.memoryId, question])).values()].sort(
    (one, other) => other.since - one.since,
  )

/** Opens a talk with an unsent question on the page that knows how to ask it. */
export function openPageOfUnsent({ page, memoryId }: KeptTurn): boolean {
  const { route, query } = parsePageUrl(page)
  return openPage(pageUrl(route, { ...query, unsentIn: memoryId }))
}

/**
 * The talk with an unsent question that a page opens with: the one that the user has chosen, else one that began there and has never
 * reached the service.
 */
export async function findUnsentTalk(page: Page): Promise<StoredEntry | undefined> {
  const { unsentIn } = page.query
  const asked = unsentQuestions().filter(question =>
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
  const isUntouched = talk.conversation === conversation && !conversation.turns.some(({ question }) => question)
  if (unsent && isUntouched) await talk.open(unsent)
}
