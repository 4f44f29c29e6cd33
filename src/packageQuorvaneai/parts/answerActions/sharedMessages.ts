import type { ConversationSharePayload } from '@/api/talks'
import { answerTextOf } from '@/features/conversation/messageText'
import type { Message, Part } from '@/features/conversation/types'

function filesOf(part: Part): (string | undefined)[] {
  if (part.kind === 'task') return [part.task.fileUrl?.trim()]
  if (part.kind === 'pictures') return part.images
  if (part.kind === 'video') return [part.url]
  return part.kind === 'files' ? part.files.map(({ url }) => url) : []
}

/** What others are shown of messages. Each entry has room for one file: what is more gets entries of its own. */
export const sharedMessages = (messages: readonly Message[]): ConversationSharePayload['messages'] =>
  messages.flatMap(message => {
    const role = message.role === 'user' ? ('user' as const) : ('assistant' as const)
    const quote = message.parts.find(({ kind }) => kind === 'quote')
    const said = answerTextOf({ ...message, parts: message.parts.filter(part => part !== quote) }).trim()
    const content = [quote && /* sent */ `引用：${answerTextOf({ ...message, parts: [quote] })}`, said].filter(Boolean).join('\n')
    const [fileUrl = '', ...others] = message.parts.flatMap(filesOf).filter(url => url !== undefined)
    return [{ role, content, fileUrl }, ...others.map(url => ({ role, content: '', fileUrl: url }))].filter(
      entry => entry.content || entry.fileUrl,
    )
  })
