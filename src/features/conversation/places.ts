import { recordsOf } from './stored/mergeStored'
import type { Conversation, Message } from './types'
import { isUnsent } from './stored/unsentQuestions'

/** The message of each record that the server keeps of a conversation. It names them by their place here, from 1 on. */
export const storedPlaces = (conversation: Conversation): Message[] =>
  conversation.messages.flatMap(message => Array<Message>(isUnsent(conversation, message) ? 0 : recordsOf(message)).fill(message))
