import { fieldsOf, textOf, type Fields } from '@/core/answer'
import { readExecutionRecord, upsertExecutionRecord, wholeExecutionRecord, type ExecutionRecord } from '@/core/executionRecords'
import { AGENT_SOCKET_TYPES } from '@/realtime/agentVocabulary'
import type { Conversation, ConversationRules, Part, Push, Turn } from './types'

const RUNNING = 0
const DONE = 1

/** What names no task of its own stands for that of its conversation. */
const named = (source: unknown): Fields => {
  const { id, memoryId, taskId } = fieldsOf(source)
  return { ...fieldsOf(source), id: textOf(id, memoryId, taskId) }
}

/** The card of something that the AI makes in the background. */
export const taskPart = (source: unknown): Part<'task'> => ({
  kind: 'task',
  task: wholeExecutionRecord({ name: '', ...named(source) }),
})

/** The task with this id, in whichever card it stands. */
export const findTask = ({ messages }: Conversation, id: string): ExecutionRecord | undefined => {
  for (const { parts } of messages.toReversed())
    for (const part of parts) if ('task' in part && part.task?.id === id) return part.task
}

/** How many tasks the conversation tells of. One more means that something has begun, though it may have ended since. */
export const countTasks = ({ messages }: Conversation): number =>
  new Set(messages.flatMap(({ parts }) => parts.flatMap(part => ('task' in part && part.task ? part.task.id : [])))).size

/** The task of the conversation that a push tells of. */
export const taskOfPush = (push: unknown, conversation: Conversation): ExecutionRecord | undefined =>
  findTask(conversation, textOf(named(push).id))

/** The turn in which the user has last asked for something to be made, or paid for it, and it has yet to begin. */
const turnThatWaits = ({ turns }: Conversation): Turn | undefined =>
  turns.findLast(({ replies }) => {
    const step = replies.flatMap(({ parts }) => parts).findLast(({ kind }) => ['offer', 'order', 'task'].includes(kind))
    return step?.kind === 'offer' ? step.isConfirmed : step?.kind === 'order' && step.order.isPaid
  })

/** News of a task change its card. Only the word that it runs makes a new one, in the conversation that it belongs to. */
function follow({ data, turn }: Push, conversation: Conversation, mayBegin: boolean): void {
  const push = fieldsOf(data)
  const news = readExecutionRecord(named(push))
  if (!news.id) return
  const task = findTask(conversation, news.id)
  // Two channels tell of a task: the slower one may still be at its making.
  if (task?.status === DONE && news.status === RUNNING) return
  if (task) Object.assign(task, news)
  else if (mayBegin && news.status === RUNNING && news.memoryId === conversation.id)
    conversation.add({ role: 'ai', parts: [taskPart(push)] }, turnThatWaits(conversation) ?? turn)
}

export const TASK_PUSHES: ConversationRules['pushes'] = {
  [AGENT_SOCKET_TYPES.EXECUTION_PROGRESS]: (push, conversation) => follow(push, conversation, false),
  [AGENT_SOCKET_TYPES.EXECUTION_RECORD]: (push, conversation) => follow(push, conversation, true),
  [AGENT_SOCKET_TYPES.EXECUTION_END]: (push, conversation) => {
    follow(push, conversation, true)
    // The channel of the background tasks announces their end.
    upsertExecutionRecord(push.data, { announces: false })
  },
}
