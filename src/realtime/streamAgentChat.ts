import { redirectToLogin } from '@/core/navigation'
import { translateText } from '@/i18n'
import type { AgentChatSocket } from './agentChatSocket'
import { AgentProtocolError, asText, type AgentChunk, type AgentPrompt } from './agentFrames'
import { currentAgentAccountId, isStreamEndChunk, newRequestId } from './agentVocabulary'
import { getAgentChatSocket } from './channels'
import { takingAll } from './listeners'
import { currentAgentSessionId } from './memoryId'
import { compareEventIds } from './reliableDelivery'

export interface AnswerCallbacks {
  /** The service has the prompt. Mere text comes without this. */
  onStarted?: () => void
  /** The next piece of the answer; never its end mark. */
  onChunkReceived?: (text: string) => void
  /** The answer is whole; `fromChunkEnd` when only an end mark in its text said so. */
  onComplete?: (end: AgentChunk | { fromChunkEnd: true }) => void
  onFail?: (error: Error) => void
  /**
   * A newer prompt took the channel, or the answer was lost on its way: the service may go on with it, unheard. A prompt that
   * still waited to be sent has failed.
   */
  onReplaced?: (reason?: string) => void
  /** The next piece of an answer that was replaced; without text it has ended. */
  onOverheard?: (text?: string) => void
}

interface AgentAnswer {
  connection: AgentChatSocket
  /** Gives the prompt up: its answer is not waited for any more. */
  close: () => void
}

/** Take a channel from whoever asked there before: only its latest prompt is reported. */
const detachOlder = new WeakMap<AgentChatSocket, () => void>()

/**
 * Asks the agent service and reports the answer as it streams in, until `onComplete` or `onFail` ends it. Breaks of the
 * connection go unnoticed. `connection.cancelActiveTurn` stops the answer; then neither of the two comes.
 */
export function streamAgentChat(
  prompt: AgentPrompt,
  callbacks: AnswerCallbacks,
  connection = getAgentChatSocket(currentAgentAccountId()),
): AgentAnswer {
  const start = { requestId: newRequestId(), ...prompt, memoryId: prompt.memoryId || currentAgentSessionId() }
  let turnId = ''
  /** The last that was heard of the answer. Older events may come again. */
  let lastEventId = ''
  let isSent = false
  let isOver = false
  /** An end mark that may as well be the last word of the answer; what comes next will tell. */
  let heldBack = ''

  const end = (tell: () => void) => {
    if (isOver) return
    isOver = true
    tell()
  }
  const complete = (chunk: AgentChunk | { fromChunkEnd: true }) => end(() => callbacks.onComplete?.(chunk))
  const fail = (error: Error) => end(() => callbacks.onFail?.(error))
  /** Other errors are the connection's, which mends itself. */
  const failTurn = (error: Error) => error instanceof AgentProtocolError && fail(error)
  const take = ({ content, reliable, eventId = '' }: AgentChunk) => {
    if (isOver) return
    lastEventId = eventId
    if (heldBack) callbacks.onChunkReceived?.(heldBack)
    heldBack = ''
    if (!isStreamEndChunk(content)) callbacks.onChunkReceived?.(content)
    else if (reliable) heldBack = content
    else {
      connection.forgetTurn()
      complete({ fromChunkEnd: true })
    }
  }

  function overhear() {
    const stop = connection.on('unfollowed', event => {
      // The turn may begin only now.
      if (event.requestId === start.requestId) turnId = event.turnId
      if (event.turnId !== turnId || compareEventIds(event.eventId, lastEventId) <= 0) return
      lastEventId = event.eventId
      if (event.eventType === 'TURN_STARTED') return
      const text = event.eventType === 'OUTPUT' ? asText(event.payload) : undefined
      if (text === undefined) stop()
      if (!text || !isStreamEndChunk(text)) callbacks.onOverheard?.(text)
    })
  }
  const replaced = (reason?: string) => {
    detachments.forEach(detach => detach())
    overhear()
    if (isSent) end(() => callbacks.onReplaced?.(reason))
    else fail(new Error('replaced before it was sent'))
  }

  detachOlder.get(connection)?.()
  const detachments = [
    connection.on('started', id => {
      turnId = id
      callbacks.onStarted?.()
    }),
    connection.on('MESSAGE_CHUNK', takingAll(take)),
    connection.on('MESSAGE_COMPLETE', takingAll(complete)),
    connection.on('error', takingAll(failTurn)),
    connection.on('lost', replaced),
    connection.on('ended', replaced),
  ]
  detachOlder.set(connection, replaced)

  if (currentAgentAccountId()) {
    // What still waits to be sent belongs to an older prompt, and this one takes its place.
    if (!connection.isConnected) connection.forgetTurn()
    connection.connect({
      onOpen: () => {
        if (!isSent && !isOver) isSent = connection.sendMessage(start)
      },
      onReconnectFailed: error => {
        connection.forgetTurn()
        fail(error)
      },
    })
  } else {
    redirectToLogin()
    queueMicrotask(() => fail(new Error(translateText('请先登录'))))
  }
  return {
    connection,
    close: () => {
      connection.forgetTurn()
      connection.close()
    },
  }
}
