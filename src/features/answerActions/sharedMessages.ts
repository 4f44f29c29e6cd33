/*
 * Filters the full list by id, so order and text come from there and not from the picked copies. A
 * message then becomes its quote, its own words and its task's file, and is dropped when it has
 * neither words nor file.
 */
import type { ConversationSharePayload } from '@/api/talks'
import { answerTextOf } from '@/features/conversation/messageText'
import type { Message } from '@/features/conversation/types'

/** What others are shown of the picked messages, in the order in which they were said. */
export const sharedMessages = (all: readonly Message[], picked: readonly Message[]): ConversationSharePayload['messages'] =>
  all
    .filter(({ id }) => picked.some(message => message.id === id))
    .map(message => {
      const quote = message.parts.find(({ kind }) => kind === 'quote')
      // Without the quote, which the content puts on a line of its own in front.
      const said = answerTextOf({ ...message, parts: message.parts.filter(part => part !== quote) }).trim()
      const task = message.parts.find(part => part.kind === 'task')?.task
      return {
        role: message.role === 'user' ? ('user' as const) : ('assistant' as const),
        content: [quote && /* sent */ `引用：${answerTextOf({ ...message, parts: [quote] })}`, said].filter(Boolean).join('\n'),
        fileUrl: task?.fileUrl?.trim() ?? '',
      }
    })
    .filter(({ content, fileUrl }) => content || fileUrl)
