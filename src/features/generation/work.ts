import { isRunningTask } from '@/core/executionRecords'
import type { Conversation, Message, Part } from '@/features/conversation/types'
import { isDecision } from './kinds'

/** Something to be made, as it is offered, sold for beans, or under way. */
export interface Work {
  message: Message
  part: Part<'offer' | 'order' | 'task'>
  /** `confirmed`: the server has yet to begin. `stopped`: it waits for more AI quota. */
  state: 'open' | 'confirmed' | 'toPay' | 'running' | 'stopped' | 'over'
}

/** Where the making of things stands in a conversation: the newest word on it counts, but what runs goes on below an offer. */
export function findWork({ messages }: Conversation): Work | undefined {
  const steps = messages.flatMap(message => message.parts.map(part => ({ message, part })))
  const newest = (...kinds: Part['kind'][]) => steps.findLast(({ part }) => kinds.includes(part.kind))
  const isRunning = (part?: Part) => part?.kind === 'task' && isRunningTask(part.task)

  const begun = newest('order', 'task', 'quota')
  const step = isRunning(begun?.part) ? begun : newest('offer', 'order', 'task')
  if (!step) return undefined
  const part = step.part as Work['part']
  const state = (): Work['state'] => {
    if (part.kind === 'task' && !isRunning(part)) return 'over'
    // A decision that was paid for is no task.
    if (part.kind === 'order' && isDecision(part.order.bizType) && newest('order', 'analysis')?.part !== part) return 'over'
    if (newest('offer', 'order', 'task', 'quota')?.part.kind === 'quota') return 'stopped'
    if (part.kind === 'offer') return part.isConfirmed ? 'confirmed' : 'open'
    return part.kind === 'order' ? 'toPay' : 'running'
  }
  return { message: step.message, part, state: state() }
}

/** The server makes something, or is about to. */
export const isMaking = (conversation: Conversation): boolean =>
  ['confirmed', 'running'].includes(findWork(conversation)?.state ?? '')
