import { confirmGeneration } from '@/api/conversations'
import { isRunningTask } from '@/core/executionRecords'
import { toastError } from '@/core/toasts'
import { keepConversation, releaseConversation, whenIdle } from '@/features/conversation/livingConversations'
import type { Conversation, ConversationRules, Part } from '@/features/conversation/types'
import { showToast } from '@/platform/feedback'
import { GENERATION_KINDS, kindOfTalk } from './kinds'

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
    if (conversation.newestAnswer()?.parts.some(({ kind }) => kind === 'offer')) return
    conversation.attach({ kind: 'offer', selectedType })
    keepConversation(conversation)
  })
}

export const OFFER_PUSHES: ConversationRules['pushes'] = Object.fromEntries(
  GENERATION_KINDS.flatMap(({ selectedType }) =>
    selectedType ? [[selectedType, (_, conversation) => offerWork(selectedType, conversation)]] : [],
  ),
)

/** What is being made, or was confirmed and has yet to begin; nothing while it waits for quota. */
export function findRunningWork({ messages }: Conversation): Part<'offer' | 'task'> | undefined {
  const newest = messages
    .flatMap(({ parts }) => parts)
    .findLast(part => part.kind === 'task' || part.kind === 'quota' || (part.kind === 'offer' && part.isConfirmed))
  if (newest?.kind === 'offer') return newest
  return newest?.kind === 'task' && isRunningTask(newest.task) ? newest : undefined
}

/** The work cannot begin yet: what was confirmed may be confirmed again. */
export function withdrawConfirmation(conversation: Conversation): void {
  const work = findRunningWork(conversation)
  if (work?.kind === 'offer') work.isConfirmed = false
}

export async function confirmOffer(offer: Part<'offer'>, conversation: Conversation): Promise<void> {
  offer.isConfirmed = true
  try {
    const word = await confirmGeneration(conversation.id, Number(kindOfTalk(offer.selectedType)?.task))
    if (!offer.isConfirmed) return
    showToast({ text: word || '已提交确认', kind: 'success', duration: 1500 })
    // The server knows of the work.
    releaseConversation(conversation)
  } catch (failure) {
    offer.isConfirmed = false
    toastError(failure, '确认失败，请重试')
  }
}
