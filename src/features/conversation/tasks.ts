import { fieldsOf, textOf, type Fields } from '@/core/answer'
import { readExecutionRecord, upsertExecutionRecord, wholeExecutionRecord, type ExecutionRecord } from '@/core/executionRecords'
import { AGENT_SOCKET_TYPES } from '@/realtime/agentVocabulary'
import type { Conversation, ConversationRules, Part, PartKind, Push, Turn } from './types'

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

const tasksIn = ({ messages }: Conversation): ExecutionRecord[] =>
  messages.flatMap(({ parts }) => parts.flatMap(part => ('task' in part && part.task ? part.task : [])))

/** The task with this id, in whichever card it stands. */
export const findTask = (conversation: Conversation, id: string): ExecutionRecord | undefined =>
  tasksIn(conversation).findLast(task => task.id === id)

/** How many tasks the conversation tells of. One more means that something has begun, though it may have ended since. */
export const countTasks = (conversation: Conversation): number => new Set(tasksIn(conversation).map(({ id }) => id)).size

/** The task of the conversation that a push tells of. */
export const taskOfPush = (push: unknown, conversation: Conversation): ExecutionRecord | undefined =>
  findTask(conversation, textOf(named(push).id))

/** The user has asked there for something to be made, or paid for it, and it has yet to begin. */
export function waitsForWork({ replies }: Turn): boolean {
  const steps: readonly PartKind[] = ['offer', 'order', 'task', 'analysis']
  const step = replies.flatMap(({ parts }) => parts).findLast(({ kind }) => steps.includes(kind))
  return (step?.kind === 'offer' && !!step.isConfirmed) || (step?.kind === 'order' && !!step.order.isPaid)
}

/** News of a task change its cards. Only the word that it runs makes a new one, in the conversation that it belongs to. */
function follow({ data, turn }: Push, conversation: Conversation, mayBegin: boolean): void {
  const push = fieldsOf(data)
  const news = readExecutionRecord(named(push))
  if (!news.id) return
  const known = tasksIn(conversation).filter(({ id }) => id === news.id)
  // Two channels tell of a task: the slower one may still be at its making.
  if (known.some(({ status }) => status === DONE) && news.status === RUNNING) return
  known.forEach(task => Object.assign(task, news))
  if (known.length) return
  if (mayBegin && news.status === RUNNING && news.memoryId === conversation.id)
    (conversation.turns.findLast(waitsForWork) ?? turn).add({ parts: [taskPart(push)] })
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
