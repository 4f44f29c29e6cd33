import { reactive, shallowReactive } from 'vue'
import { newMemoryId } from '@/realtime/memoryId'
import type { Activity, Conversation, Message, NewMessage } from './types'

let count = 0
const complete = (message: NewMessage): Message => ({ id: `m${++count}`, state: 'done', ...message })

const isSame = (message: NewMessage, other?: Message): boolean =>
  message.role === other?.role && JSON.stringify(message.parts) === JSON.stringify(other.parts)

export function createConversation(id = newMemoryId(), stored: NewMessage[] = []): Conversation {
  const messages = reactive(stored.map(complete))
  const activities = shallowReactive(new Set<Activity>())

  const indexOf = ({ id }: Message) => messages.findLastIndex(message => message.id === id)
  /** Answers the message as it stands in the list: only its changes are seen. One without a place goes to the end. */
  const put = (message: NewMessage, index: number, replaced = 0): Message => {
    const place = index < 0 ? messages.length : index
    messages.splice(place, replaced, complete(message))
    return messages[place]!
  }
  const newestAnswer = () =>
    messages
      .slice(messages.findLastIndex(({ role }) => role === 'user') + 1)
      .findLast(({ parts }) => parts.some(({ kind }) => kind === 'answer'))

  const conversation: Conversation = reactive({
    id,
    logId: '',
    title: '',
    messages,
    activities,
    statusLine: '',
    suggestions: [],
    isBehind: false,
    add: (message, before) => put(message, before ? indexOf(before) : -1),
    replace: (old, message) => put(message, indexOf(old), 1),
    remove: message => {
      const index = indexOf(message)
      if (index >= 0) messages.splice(index, 1)
    },
    find: id => messages.findLast(message => message.id === id),
    attach: part => {
      const answer = newestAnswer()
      answer?.parts.push(part)
      return answer ?? conversation.add({ role: 'ai', parts: [part] })
    },
    begin: activity => {
      activities.add(activity)
      return () => void activities.delete(activity)
    },
    sync: stored => {
      const changed = stored.findIndex((message, i) => !isSame(message, messages[i]))
      const first = changed < 0 ? stored.length : changed
      messages.splice(first, messages.length, ...stored.slice(first).map(complete))
    },
  })
  return conversation
}
