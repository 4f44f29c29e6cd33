import { recordsOf } from './stored/mergeStored'
import { uncountedMessages } from './stored/unsentQuestions'
import type { Conversation, Message } from './types'

/** The message of each record that the server keeps of a conversation. It names them by their place here, from 1 on. */
export function storedPlaces(conversation: Conversation): Message[] {
  const unsent = uncountedMessages(conversation)
  const placesOf = (message: Message) => Array<Message>(unsent.includes(message) ? 0 : recordsOf(message)).fill(message)
  const late = conversation.messages.filter(({ storedAfter }) => storedAfter)
  return conversation.messages.flatMap(message => [
    ...(message.storedAfter ? [] : placesOf(message)),
    ...late.filter(({ storedAfter }) => storedAfter === message.id).flatMap(placesOf),
  ])
}
