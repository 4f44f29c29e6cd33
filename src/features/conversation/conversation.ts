import { computed, reactive, shallowReactive } from 'vue'
import { newMemoryId } from '@/realtime/memoryId'
import { mergeTurns } from './stored/mergeTurns'
import { isFollowed } from './turnState'
import type { Activity, Conversation, Message, NewMessage, NewReply, Turn } from './types'

let count = 0
function complete(message: NewMessage, turn?: Turn): Message {
  const id = `m${++count}`
  return {
    ...message,
    id,
    get state() {
      if (turn?.writes !== id || !isFollowed(turn)) return 'done'
      return this.parts.some(({ kind }) => kind === 'answer') ? 'streaming' : 'waiting'
    },
  }
}

/** Answers the message as it stands in the list: only its changes are seen. */
function put(turn: Turn, reply: NewReply, index: number, replaced = 0): Message {
  turn.replies.splice(index, replaced, complete({ ...reply, role: 'ai' }, turn))
  return turn.replies[index]!
}

function newTurn(question?: Message): Turn {
  const turn: Turn = reactive({
    id: `t${++count}`,
    question,
    replies: [],
    state: 'over',
    add: (reply, index = turn.replies.length) => put(turn, reply, index),
    newestAnswer: () =>
      turn.replies.findLast(({ state, parts }) => state === 'waiting' || parts.some(({ kind }) => kind === 'answer')),
    attach(part) {
      const answer = turn.newestAnswer()
      if (!answer) return turn.add({ parts: [part] })
      const index = answer.parts.findIndex(({ kind }) => kind === part.kind)
      answer.parts.splice(index < 0 ? answer.parts.length : index, 1, part)
      return answer
    },
  })
  return turn
}

function restoredTurns(stored: readonly NewMessage[]): Turn[] {
  const turns = [newTurn()]
  for (const message of stored.filter(({ parts }) => parts.length)) {
    const restored = complete(message)
    if (message.role === 'user') turns.push(newTurn(restored))
    else turns.at(-1)!.replies.push(restored)
  }
  return turns
}

export function createConversation(id = newMemoryId(), stored: readonly NewMessage[] = []): Conversation {
  const turns: Turn[] = reactive(restoredTurns(stored))
  /** Without an answer, a question stands only where it was asked last. */
  const isAskedAgain = ({ question, replies, state }: Turn, index: number) =>
    (state === 'stopped' || state === 'over' || state === 'unsent') &&
    replies.every(({ parts }) => parts.every(({ kind }) => kind === 'price' || kind === 'notice')) &&
    turns.slice(index + 1).some(later => later.question?.sent && later.question.sent.text === question?.sent?.text)
  const messages = computed(() =>
    turns.flatMap((turn, i) => (isAskedAgain(turn, i) ? [] : [...(turn.question ? [turn.question] : []), ...turn.replies])),
  )
  const activities = shallowReactive(new Set<Activity>())

  const indexIn = ({ replies }: Turn, { id }: Pick<Message, 'id'>) => replies.findIndex(reply => reply.id === id)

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
    addTurn(question) {
      turns.push(newTurn(complete({ ...question, role: 'user' })))
      return conversation.lastTurn
    },
    replace(old, reply) {
      const turn = conversation.turnOf(old)
      return turn ? put(turn, reply, indexIn(turn, old), 1) : conversation.lastTurn.add(reply)
    },
    remove(message) {
      const turn = conversation.turnOf(message)
      if (turn?.question?.id === message.id) turn.question = undefined
      else turn?.replies.splice(indexIn(turn, message), 1)
    },
    find: id => conversation.messages.findLast(message => message.id === id),
    turnOf: message => turns.findLast(turn => turn.question?.id === message.id || indexIn(turn, message) >= 0),
    begin(activity) {
      activities.add(activity)
      return () => void activities.delete(activity)
    },
    sync: stored => void turns.splice(0, turns.length, ...mergeTurns(turns, restoredTurns(stored))),
  })
  return conversation
}
