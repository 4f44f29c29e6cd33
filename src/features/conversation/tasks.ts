import { fieldsOf, textOf, type Fields } from '@/core/answer'
import { readExecutionRecord, upsertExecutionRecord, wholeExecutionRecord, type ExecutionRecord } from '@/core/executionRecords'
import { AGENT_SOCKET_TYPES } from '@/realtime/agentVocabulary'
import type { Conversation, ConversationRules, Part } from './types'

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

/** News of a task change its card. Only the word that it runs makes a new one, in the conversation that it belongs to. */
function follow(push: Fields, conversation: Conversation, mayBegin: boolean): void {
  const news = readExecutionRecord(named(push))
  if (!news.id) return
  const task = findTask(conversation, news.id)
  // Two channels tell of a task: the slower one may still be at its making.
  if (task?.status === DONE && news.status === RUNNING) return
  if (task) Object.assign(task, news)
  else if (mayBegin && news.status === RUNNING && news.memoryId === conversation.id)
    conversation.add({ role: 'ai', parts: [taskPart(push)] })
}

export const TASK_PUSHES: ConversationRules['pushes'] = {
  [AGENT_SOCKET_TYPES.EXECUTION_PROGRESS]: ({ data }, conversation) => follow(fieldsOf(data), conversation, false),
  [AGENT_SOCKET_TYPES.EXECUTION_RECORD]: ({ data }, conversation) => follow(fieldsOf(data), conversation, true),
  [AGENT_SOCKET_TYPES.EXECUTION_END]: ({ data }, conversation) => {
    follow(fieldsOf(data), conversation, true)
    // The channel of the background tasks announces their end.
    upsertExecutionRecord(data, { announces: false })
  },
}
