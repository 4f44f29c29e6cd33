import type { Conversation, Part } from '@/features/conversation/types'
import { findWork } from '@/features/generation/work'

export type StepState = 'pending' | 'loading' | 'completed'

/** The state of a task whose file is there. */
const DONE = 1

/** How many of the three steps are done, by the status of the one that the agent has led the user through. */
const DONE_AFTER = [1, 2, 2, 3]

/** How many of the three steps are behind the user, and whether the next one is under way; undefined for what is no step. */
function progressOf(part: Part): [done: number, goesOn: boolean] | undefined {
  if (part.kind === 'offer') return [part.isConfirmed ? 1 : 0, true]
  if (part.kind === 'order') return [1, !!part.order.isPaid]
  if (part.kind === 'task') return [part.task.status === DONE ? 3 : 2, false]
  if (part.kind === 'createdPlan') return [3, false]
  const done = part.kind === 'nextStep' && part.taken && DONE_AFTER[part.status]
  return done ? [done, done < 3] : undefined
}

/** How far the conversation has come: what is wanted, its making, the result. A new question begins anew once that is over. */
export function generationSteps(conversation: Conversation): StepState[] {
  if (findWork(conversation)?.state === 'running') return ['completed', 'completed', 'loading']
  const { messages } = conversation
  const place = messages.findLastIndex(({ parts }) => parts.some(progressOf))
  const [done, goesOn] = messages[place]?.parts.map(progressOf).findLast(Boolean) ?? [0, true]
  const isAskedSince = messages.slice(place + 1).some(({ role }) => role === 'user')
  const [current, isActive] = !goesOn && isAskedSince ? [0, true] : [done, goesOn]
  return [0, 1, 2].map(step => (step < current ? 'completed' : step === current && isActive ? 'loading' : 'pending'))
}
