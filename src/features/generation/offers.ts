import { confirmGeneration } from '@/api/conversations'
import { getExecutionRecordList } from '@/api/executionRecords'
import { isAnswered } from '@/core/answer'
import { confirmAgain, createOnce } from '@/core/createOnce'
import { toastError } from '@/core/toasts'
import { keepWithPart } from '@/features/conversation/keepWithPart'
import { whenIdle } from '@/features/conversation/livingConversations'
import { countTasks, findTask } from '@/features/conversation/tasks'
import type { Conversation, ConversationRules, Part, Turn } from '@/features/conversation/types'
import { quotaCardOf } from '@/features/quota/quotaPushes'
import { showToast } from '@/platform/feedback'
import { GENERATION_KINDS, kindOfTalk } from './kinds'
import { findWork } from './work'

declare module '@/features/conversation/types' {
  interface Parts {
    /** The agent knows enough to make something. `isConfirmed`: the user wants it. */
    offer: { selectedType: number; isConfirmed?: boolean }
  }
}

/** Offers to make what the agent of such conversations makes: once for each answer, when that is whole. */
export function offerWork(selectedType: number, conversation: Conversation, turn: Turn): void {
  if (!kindOfTalk(selectedType)) return
  whenIdle(conversation, () => {
    const isOffered = turn.newestAnswer()?.parts.some(({ kind }) => kind === 'offer')
    if (!isOffered) turn.attach({ kind: 'offer', selectedType })
  })
}

export const OFFER_PUSHES: ConversationRules['pushes'] = Object.fromEntries(
  GENERATION_KINDS.flatMap(({ selectedType }) =>
    selectedType ? [[selectedType, ({ turn }, conversation) => offerWork(selectedType, conversation, turn)]] : [],
  ),
)

function offerOf(conversation: Conversation): Part<'offer'> | undefined {
  const part = findWork(conversation)?.part
  return part?.kind === 'offer' ? part : undefined
}

/** The work cannot begin yet: what was confirmed may be confirmed again. */
export function withdrawConfirmation(conversation: Conversation): void {
  const offer = offerOf(conversation)
  if (offer) offer.isConfirmed = false
}

/** Looks for work that has begun in the conversation without this phone hearing of it, and shows it there: no quota is missing. */
export async function findBegun(conversation: Conversation): Promise<boolean> {
  const tasks = await getExecutionRecordList()
  const task = tasks.find(({ id, memoryId }) => memoryId === conversation.id && !findTask(conversation, id))
  if (!task) return false
  const stop = quotaCardOf(conversation)
  if (stop) conversation.remove(stop)
  conversation.lastTurn.add({ parts: [{ kind: 'task', task }] })
  return true
}

/** How long the user waits for the server to begin before they may write on, in milliseconds. */
const PATIENCE = 15_000

/**
 * Has the server begin with what the conversation is about, once, also after the quota has stopped it; that may happen again. Whichever
 * way the user asks for it, the work is the same: where an answer was lost, it is looked for.
 */
export async function beginWork(
  conversation: Conversation,
  request: () => Promise<string>,
  texts: { done: string; failed: string },
): Promise<void> {
  const offer = offerOf(conversation)
  const stop = quotaCardOf(conversation)
  const quota = stop?.parts.find(part => part.kind === 'quota')
  const card = quota ?? offer
  const find = async () => ((await findBegun(conversation)) ? '' : confirmAgain())
  const newBeginning = () => createOnce({ create: (sent: { request: typeof request }) => sent.request(), find })
  const begin = card ? keepWithPart(card, 'beginning', newBeginning) : newBeginning()

  if (offer) offer.isConfirmed = true
  if (stop) conversation.remove(stop)
  const before = countTasks(conversation)
  const hasBegun = () => countTasks(conversation) > before
  let isLate = false
  const watchdog = setTimeout(() => {
    isLate = !hasBegun()
    if (offer && isLate) offer.isConfirmed = false
  }, PATIENCE)
  try {
    const word = await begin({ request })
    if (offer && isLate) offer.isConfirmed = true
    if (offer && !offer.isConfirmed) return
    showToast({ text: word || texts.done, kind: 'success', duration: 1500 })
  } catch (failure) {
    // Only the answer was lost.
    if (hasBegun()) return
    if (offer) offer.isConfirmed = false
    if (quota) quota.isUnsure = !isAnswered(failure)
    if (stop) conversation.lastTurn.add(stop)
    toastError(failure, texts.failed)
  } finally {
    clearTimeout(watchdog)
  }
}

export function confirmOffer(part: Part<'offer'>, conversation: Conversation): Promise<void> {
  const task = Number(kindOfTalk(part.selectedType)?.task)
  const request = () => confirmGeneration(conversation.id, task)
  return beginWork(conversation, request, { done: '已提交确认', failed: '确认失败，请重试' })
}
