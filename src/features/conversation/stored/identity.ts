import type { Conversation, Message, Part, Turn } from '@/features/conversation/types'

/*
 * Neither the phone nor the server knows the other's ids. So a question is known by its text and by how often that was asked until then, a
 * part by what never changes of it, and a record by its place among the others.
 */

export const timesAsked = (questions: readonly Pick<Message, 'sent'>[], text: string): number =>
  questions.filter(({ sent }) => sent?.text === text).length

export const timesUntil = ({ id }: Turn, { turns }: Pick<Conversation, 'turns'>, text: string): number =>
  timesAsked(
    turns.slice(0, turns.findIndex(turn => turn.id === id) + 1).flatMap(({ question }) => question ?? []),
    text,
  )

/** The turn in which this was asked for the first, second, ... time. */
export const turnAsking = (text: string, times: number, { turns }: Pick<Conversation, 'turns'>): Turn | undefined =>
  turns.filter(({ question }) => question?.sent?.text === text)[times - 1]

export function identityOf(part: Part): string {
  const lasting = (): unknown => {
    if (part.kind === 'analysis') return part.analysis.taskId || part.text
    if (part.kind === 'task') return part.task.id
    if (part.kind === 'company') return part.company.name
    if (part.kind === 'order') return [part.order.bizType, part.order.name, part.order.price]
    return part
  }
  return JSON.stringify([part.kind, lasting()])
}

/** The message that shows the record at a place, from 1 on. Some records are told of by the next. */
export const messageAt = ({ messages }: Conversation, place: number): Message | undefined =>
  messages
    .filter(message => (message.place ?? 0) >= place)
    .sort((one, other) => one.place! - other.place!)
    .at(0)
