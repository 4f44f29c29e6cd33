import { confirmGeneration } from '@/api/conversations'
import { createOnce } from '@/core/createOnce'
import { toastError } from '@/core/toasts'
import { keepWithPart } from '@/features/conversation/keepWithPart'
import { whenIdle } from '@/features/conversation/livingConversations'
import type { Conversation, ConversationRules, Part } from '@/features/conversation/types'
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
export function offerWork(selectedType: number, conversation: Conversation): void {
  if (!kindOfTalk(selectedType)) return
  whenIdle(conversation, () => {
    const isOffered = conversation.newestAnswer()?.parts.some(({ kind }) => kind === 'offer')
    if (!isOffered) conversation.attach({ kind: 'offer', selectedType })
  })
}

export const OFFER_PUSHES: ConversationRules['pushes'] = Object.fromEntries(
  GENERATION_KINDS.flatMap(({ selectedType }) =>
    selectedType ? [[selectedType, (_, conversation) => offerWork(selectedType, conversation)]] : [],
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

/** How long the user waits for the server to begin before they may write on, in milliseconds. */
const PATIENCE = 15_000

/** Has the server begin with what the conversation is about, also after the quota has stopped it; that may happen again. */
export async function beginWork(
  conversation: Conversation,
  request: () => Promise<string>,
  texts: { done: string; failed: string },
): Promise<void> {
  const offer = offerOf(conversation)
  const stop = quotaCardOf(conversation)
  if (offer) offer.isConfirmed = true
  if (stop) conversation.remove(stop)
  const hasBegun = () => findWork(conversation)?.state === 'running'
  let isLate = false
  const watchdog = setTimeout(() => {
    isLate = !hasBegun()
    if (offer && isLate) offer.isConfirmed = false
  }, PATIENCE)
  try {
    const word = await request()
    if (offer && isLate) offer.isConfirmed = true
    if (offer && !offer.isConfirmed) return
    showToast({ text: word || texts.done, kind: 'success', duration: 1500 })
  } catch (failure) {
    // Only the answer was lost.
    if (hasBegun()) return
    if (offer) offer.isConfirmed = false
    if (stop) conversation.add(stop)
    toastError(failure, texts.failed)
  } finally {
    clearTimeout(watchdog)
  }
}

export function confirmOffer(part: Part<'offer'>, conversation: Conversation): Promise<void> {
  const task = Number(kindOfTalk(part.selectedType)?.task)
  const create = () => confirmGeneration(conversation.id, task)
  const confirm = keepWithPart(part, 'confirmation', () => createOnce({ create }))
  return beginWork(conversation, () => confirm({}), { done: '已提交确认', failed: '确认失败，请重试' })
}
