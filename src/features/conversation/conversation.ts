import { computed, reactive, shallowReactive } from 'vue'
import { newMemoryId } from '@/realtime/memoryId'
import { mergeTurns } from './stored/mergeTurns'
import type { Activity, Conversation, Message, NewMessage, Turn } from './types'

let count = 0
const complete = (message: NewMessage): Message => ({ state: 'done', ...message, id: `m${++count}` })
const newTurn = (question?: Message): Turn => ({ id: `t${++count}`, question, replies: [], state: 'over' })

/** Stored messages no longer wait: what was to answer them has ended. */
function restoredTurns(stored: readonly NewMessage[]): Turn[] {
  const turns = [newTurn()]
  for (const message of stored.filter(({ parts }) => parts.length)) {
    const restored = complete({ ...message, state: 'done' })
    if (message.role === 'user') turns.push(newTurn(restored))
    else turns.at(-1)!.replies.push(restored)
  }
  return turns
}

export function createConversation(id = newMemoryId(), stored: readonly NewMessage[] = []): Conversation {
  const turns: Turn[] = reactive(restoredTurns(stored))
  const messages = computed(() => turns.flatMap(({ question, replies }) => (question ? [question, ...replies] : replies)))
  const activities = shallowReactive(new Set<Activity>())

  const indexIn = ({ replies }: Turn, { id }: Pick<Message, 'id'>) => replies.findIndex(reply => reply.id === id)
  /** Answers the message as it stands in the list: only its changes are seen. */
  const put = (message: NewMessage, { replies }: Turn, index: number, replaced = 0): Message => {
    replies.splice(index, replaced, complete(message))
    return replies[index]!
  }

  const conversation: Conversation = reactive({
    key: `c${++count}`,
    id,
    logId: '',
    title: '',
    turns,
    get lastTurn() {
      return turns.at(-1)!
    },
    get messages() {
      return messages.value
    },
    activities,
    statusLine: '',
    suggestions: [],
    add(message, turn = conversation.lastTurn, index = turn.replies.length) {
      if (message.role === 'ai') return put(message, turn, index)
      turns.push(newTurn(complete(message)))
      return conversation.lastTurn.question!
    },
    replace(old, message) {
      const turn = conversation.turnOf(old)
      return turn ? put(message, turn, indexIn(turn, old), 1) : conversation.add(message)
    },
    remove(message) {
      const turn = conversation.turnOf(message)
      if (turn?.question?.id === message.id) turn.question = undefined
      else turn?.replies.splice(indexIn(turn, message), 1)
    },
    find: id => conversation.messages.findLast(message => message.id === id),
    turnOf: message => turns.findLast(turn => turn.question?.id === message.id || indexIn(turn, message) >= 0),
    newestAnswer: (turn = conversation.lastTurn) =>
      turn.replies.findLast(({ state, parts }) => state === 'waiting' || parts.some(({ kind }) => kind === 'answer')),
    attach(part, turn) {
      const answer = conversation.newestAnswer(turn)
      if (!answer) return conversation.add({ role: 'ai', parts: [part] }, turn)
      const index = answer.parts.findIndex(({ kind }) => kind === part.kind)
      answer.parts.splice(index < 0 ? answer.parts.length : index, 1, part)
      return answer
    },
    begin(activity) {
      activities.add(activity)
      return () => void activities.delete(activity)
    },
    sync: stored => void turns.splice(0, turns.length, ...mergeTurns(turns, restoredTurns(stored))),
  })
  return conversation
}
