import * as imApi from '@/api/im'
import { forThisAccount } from '@/core/asker'
import { orDoneUnheard } from '@/core/orDone'
import { ownImUserId } from '@/core/ownIds'
import { onSessionEnd } from '@/core/sessionLife'
import { inTime, within } from '@/platform/pause'
import { RELATION_TYPES } from './relationTypes'
import { imService } from './service'

const KEPT_MS = 15_000
/** A message waits no longer for what the server knows of two people. */
const PATIENCE_MS = 5000

/** Whether one person has blocked the other, by "who>whom". */
const blocks = new Map<string, { answer: Promise<boolean>; time: number }>()

/** A question that fails or takes long counts as no, so that it stops nobody. */
async function hasBlocked(from: string, to: string): Promise<boolean> {
  const key = `${from}>${to}`
  const known = blocks.get(key)
  const isFresh = !!known && Date.now() - known.time < KEPT_MS
  // The other one may have ended theirs since: whoever tries again finds out.
  if (isFresh && (from === ownImUserId() || !(await known.answer))) return known.answer
  const answer = within(PATIENCE_MS, imApi.checkPeerBlackList(from, to)).catch(() => false)
  blocks.set(key, { answer, time: Date.now() })
  return answer
}

type Block = 'mine' | 'theirs'

/** Who of the user and the other one has blocked the other; undefined when nobody has. */
export async function blockBetween(userId: string): Promise<Block | undefined> {
  const own = ownImUserId()
  if (!own || !userId) return undefined
  const [mine, theirs] = await Promise.all([hasBlocked(own, userId), hasBlocked(userId, own)])
  return mine ? 'mine' : theirs ? 'theirs' : undefined
}

/** Blocks somebody, or lets them write again, with the server and the chat service. Rejects when the server refuses. */
export async function setBlocked(userId: string, isBlocked: boolean): Promise<void> {
  const isSet = async () => (await imApi.checkPeerBlackList(ownImUserId(), userId)) === isBlocked
  await orDoneUnheard(isBlocked ? imApi.addToBlackList(userId) : imApi.removeFromBlackList(userId), isSet)
  blocks.set(`${ownImUserId()}>${userId}`, { answer: Promise.resolve(isBlocked), time: Date.now() })
  await (isBlocked ? imService.addToBlackList(userId) : imService.removeFromBlackList(userId)).catch(() => undefined)
}

/** What to tell a user whom a block keeps from doing something. */
export const BLOCK_TEXTS: Readonly<Record<'send' | 'add', Record<Block, string>>> = {
  send: { mine: '您已将对方加入黑名单，无法发送', theirs: '对方已将您加入黑名单，无法发送' },
  add: { mine: '您已将对方加入黑名单，无法添加', theirs: '对方已将您加入黑名单，无法添加' },
}

const asked = new Set<string>()
onSessionEnd(() => asked.clear())
/** Whether the user has asked somebody for their friendship since they signed in. Another request would replace the words of that one. */
export const hasAsked = (userId: string): boolean => asked.has(userId)

/**
 * Asks somebody to become the user's friend, unless the user has `stopped` before it went out. Rejects with a word for the user when
 * they may not, or the server refuses.
 */
export async function sendFriendRequest(userId: string, greeting = '', stopped?: AbortSignal): Promise<void> {
  const checkAccount = forThisAccount()
  const block = await blockBetween(userId)
  if (block) throw new Error(BLOCK_TEXTS.add[block])
  checkAccount()
  if (stopped?.aborted) return
  asked.add(userId)
  try {
    await imApi.addFriendRequest(userId, greeting.trim() || /* sent */ '请求添加您为好友')
  } catch (error) {
    asked.delete(userId)
    throw error
  }
}

interface Acquaintance {
  userID: string
  relationType?: number
  fromTalentHireChat?: boolean
  currentUserUsername?: string
}

/** People with whom the server knows of a talk about a job. One that began over something else stays where it is. */
const knownMeetings = new Set<string>()

const haveTalked = async (userID: string) => (await imService.getMessageList(`C2C${userID}`, '', 1)).messageList.length > 0

/** Lets the server know how the user met somebody who is no friend, before they write to them. Never rejects. */
export async function ensureChatRelation(peer: Acquaintance): Promise<void> {
  const { userID: targetUserId, relationType = 0, fromTalentHireChat, currentUserUsername } = peer
  const userId = currentUserUsername?.trim() || ownImUserId()
  const isAboutJob = relationType === RELATION_TYPES.RECRUITMENT
  if (!relationType || !userId || !targetUserId || (isAboutJob && !fromTalentHireChat)) return
  const relation = { userId, targetUserId, relationType }
  const checkAccount = forThisAccount()
  const key = `${userId}>${targetUserId}`
  async function tell() {
    if (!isAboutJob) return void (await imApi.addImUserRelation(relation))
    if (knownMeetings.has(key)) return
    const isKnown = (await haveTalked(targetUserId)) || (await imApi.getUserRelation(relation))
    checkAccount()
    if (!isKnown) await imApi.addImUserRelation(relation)
    knownMeetings.add(key)
  }
  // How the two have met only decides in which list their chat stands, so nobody waits longer for it.
  await inTime(PATIENCE_MS, tell())
}
