import { reactive, shallowReactive } from 'vue'
import { newMemoryId } from '@/realtime/memoryId'
import { mergeStored } from './stored/mergeStored'
import type { Activity, Conversation, Message, NewMessage } from './types'

let count = 0
const complete = (message: NewMessage): Message => ({ state: 'done', ...message, id: `m${++count}` })

/** Stored messages no longer wait: what was to answer them has ended. */
const restored = (stored: readonly NewMessage[]): NewMessage[] =>
  stored.filter(({ parts }) => parts.length).map(message => ({ ...message, state: 'done' }))

export function createConversation(id = newMemoryId(), stored: readonly NewMessage[] = []): Conversation {
  const messages = reactive(restored(stored).map(complete))
  const activities = shallowReactive(new Set<Activity>())

  const indexOf = ({ id }: Message) => messages.findLastIndex(message => message.id === id)
  /** Answers the message as it stands in the list: only its changes are seen. One without a place goes to the end. */
  const put = (message: NewMessage, index: number, replaced = 0): Message => {
    const place = index < 0 ? messages.length : index
    messages.splice(place, replaced, complete(message))
    return messages[place]!
  }

  const conversation: Conversation = reactive({
    key: `c${++count}`,
    id,
    logId: '',
    title: '',
    messages,
    activities,
    statusLine: '',
    suggestions: [],
    add: (message, before) => put(message, before ? indexOf(before) : -1),
    replace: (old, message) => put(message, indexOf(old), 1),
    remove: message => {
      const index = indexOf(message)
      if (index >= 0) messages.splice(index, 1)
    },
    find: id => messages.findLast(message => message.id === id),
    newestAnswer: () =>
      messages
        .slice(messages.findLastIndex(({ role }) => role === 'user') + 1)
        .findLast(({ state, parts }) => state === 'waiting' || parts.some(({ kind }) => kind === 'answer')),
    attach: part => {
      const answer = conversation.newestAnswer()
      if (!answer) return conversation.add({ role: 'ai', parts: [part] })
      const index = answer.parts.findIndex(({ kind }) => kind === part.kind)
      answer.parts.splice(index < 0 ? answer.parts.length : index, 1, part)
      return answer
    },
    begin: activity => {
      activities.add(activity)
      return () => void activities.delete(activity)
    },
    sync: stored => {
      messages.splice(0, messages.length, ...mergeStored(messages, restored(stored).map(complete)))
    },
  })
  return conversation
}
