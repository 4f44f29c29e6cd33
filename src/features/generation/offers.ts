import { confirmGeneration } from '@/api/conversations'
import { isRunningTask } from '@/core/executionRecords'
import { toastError } from '@/core/toasts'
import { whenIdle } from '@/features/conversation/livingConversations'
import type { Conversation, ConversationRules, Part } from '@/features/conversation/types'
import { showToast } from '@/platform/feedback'
import { GENERATION_KINDS, kindOfTalk } from './kinds'

declare module '@/features/conversation/types' {
  interface Parts {
    /** The agent knows enough to make something. `isConfirmed`: the user wants it. */
    offer: { selectedType: number; isConfirmed?: boolean }
  }
}

/** An offer to make what the agent of such conversations makes; none for those that are mere talk. */
export const offerPart = (selectedType: number): Part<'offer'>[] =>
  kindOfTalk(selectedType) ? [{ kind: 'offer', selectedType }] : []

/** One for each answer, once that is whole. */
const addOffer: ConversationRules['pushes'][number] = ({ type }, conversation) =>
  whenIdle(conversation, () => {
    const isOffered = conversation.newestAnswer()?.parts.some(({ kind }) => kind === 'offer')
    if (!isOffered) offerPart(type).forEach(conversation.attach)
  })

export const OFFER_PUSHES: ConversationRules['pushes'] = Object.fromEntries(
  GENERATION_KINDS.flatMap(({ selectedType }) => (selectedType ? [[selectedType, addOffer]] : [])),
)

/** What is being made, or was confirmed and has yet to begin. */
export function findRunningWork({ messages }: Conversation): Part<'offer' | 'task'> | undefined {
  const newest = messages
    .flatMap(({ parts }) => parts)
    .findLast(part => part.kind === 'task' || (part.kind === 'offer' && part.isConfirmed)) as Part<'offer' | 'task'> | undefined
  return newest?.kind === 'task' && !isRunningTask(newest.task) ? undefined : newest
}

/** The work cannot begin yet: what was confirmed may be confirmed again. */
export function withdrawConfirmation(conversation: Conversation): void {
  const work = findRunningWork(conversation)
  if (work?.kind === 'offer') work.isConfirmed = false
}

export async function confirmOffer(offer: Part<'offer'>, { id }: Conversation): Promise<void> {
  offer.isConfirmed = true
  try {
    const word = await confirmGeneration(id, Number(kindOfTalk(offer.selectedType)?.task))
    if (offer.isConfirmed) showToast({ text: word || '已提交确认', kind: 'success', duration: 1500 })
  } catch (failure) {
    offer.isConfirmed = false
    toastError(failure, '确认失败，请重试')
  }
}
