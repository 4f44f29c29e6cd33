import type { Conversation, Message } from './types'

/** The message that shows a record of the server, which names it by its place, from 1 on. Some records are told of by the next. */
export const messageAt = ({ messages }: Conversation, place: number): Message | undefined =>
  messages
    .filter(message => (message.place ?? 0) >= place)
    .sort((one, other) => one.place! - other.place!)
    .at(0)
