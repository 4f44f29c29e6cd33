import { recordsOf } from './stored/mergeStored'
import { isUnsent } from './stored/unsentQuestions'
import type { Conversation, Message } from './types'

/** The message of each record that the server keeps of a conversation. It names them by their place here, from 1 on. */
export function storedPlaces(conversation: Conversation): Message[] {
  const { messages } = conversation
  const placesOf = (message: Message) => Array<Message>(isUnsent(conversation, message) ? 0 : recordsOf(message)).fill(message)
  return messages.flatMap(message => [
    ...(message.storedAfter ? [] : placesOf(message)),
    ...messages.filter(({ storedAfter }) => storedAfter === message.id).flatMap(placesOf),
  ])
}
