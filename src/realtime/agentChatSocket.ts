import { fieldsOf, textOf } from '@/core/answer'
import { onSessionEnd } from '@/core/sessionLife'
import { translateText } from '@/i18n'
import { agentAddress, agentConnection, agentControlFrame } from './agentConnection'
import {
  AgentProtocolError,
  AgentRefusal,
  asText,
  readTurnEvent,
  startFrame,
  type AgentChunk,
  type AgentPrompt,
  type AgentStartFrame,
  type AgentTurnEvent,
} from './agentFrames'
import { agentSocketLanguage } from './agentVocabulary'
import { Listeners } from './listeners'
import { ReconnectingSocket, type ConnectionEvents } from './reconnectingSocket'
import { ReliableDelivery } from './reliableDelivery'

/** The answer that the channel follows. */
interface ActiveTurn {
  turnId: string
  memoryId: string | null
}

/** A turn that the user has stopped, by its id or by that of its prompt. */
type Cancellation = { memoryId: string | null } & ({ turnId: string } | { requestId: string })

/** Some events do not say what they are about. */
const isAbout = ({ turnId, requestId }: AgentTurnEvent, asked: { turnId: string } | { requestId: string }): boolean =>
  'turnId' in asked ? asked.turnId === turnId || !(turnId || requestId) : !requestId || asked.requestId === requestId

interface ChatChannelEvents {
  open: { isReused?: boolean }
  close: { code: number; reason: string }
  error: Error
  MESSAGE_CHUNK: AgentChunk
  MESSAGE_COMPLETE: AgentChunk
  /** The service has the prompt, and answers it in the turn with this id. */
  started: string
  /** What comes of a turn that is not followed: a newer prompt came. */
  unfollowed: AgentTurnEvent
  /** No more of the answer can come here; the service has stored it, or will. Where it says more, that comes along. */
  lost: string | undefined
  /** The channel was closed for good. */
  ended: undefined
}

/** The channel of the signed-in account's prompts, by its id. */
export const agentChatSockets = new Map<string, AgentChatSocket>()
onSessionEnd(() => agentChatSockets.forEach(channel => channel.close()))

/**
 * Sends prompts to the agent service and hands on their answers. It follows one turn at a time, the latest; what still
 * comes of older ones is acknowledged and dropped. A broken connection is mended unnoticed: the turn goes on after the
 * last event that its listeners took, or its unanswered START is sent once more, under the same request id.
 * A listener refuses an event by throwing or by returning false; it then comes again after the next reconnection.
 */
export class AgentChatSocket {
  private readonly listeners = new Listeners<ChatChannelEvents>()
  private activeTurn: ActiveTurn | null = null
  private pendingStart: AgentStartFrame | null = null
  private delivery = new ReliableDelivery()
  /** The answer comes as mere text, of which nothing is sent twice. */
  private isPlain = false
  /** What the service has not confirmed yet, the oldest first. */
  private cancellations: Cancellation[] = []
  private closesWhenIdle = false
  private isClosed = false

  private readonly connection = new ReconnectingSocket(
    {
      ...agentConnection,
      address: () => agentAddress(`chat/${this.id}`),
      headers: () => ({ ...agentConnection.headers(), Language: agentSocketLanguage() }),
      staysClosed: () => this.isIdle,
    },
    {
      onOpen: event => {
        this.emit('open', event)
        this.resumeReliableTurn()
      },
      onMessage: data => this.receive(data),
      onError: error => this.emit('error', error),
      onClose: event => this.emit('close', event),
    },
  )

  constructor(readonly id: string) {}

  get isConnected(): boolean {
    return this.connection.isConnected
  }

  getConnectionState(): ReturnType<ReconnectingSocket['getConnectionState']> {
    return this.connection.getConnectionState()
  }

  /** Does nothing once the channel was closed: the registry has another one then. */
  connect(options: ConnectionEvents = {}): void {
    if (!this.isClosed) this.connection.connect(options)
  }

  on<K extends keyof ChatChannelEvents>(event: K, listener: (payload: ChatChannelEvents[K]) => unknown): () => void {
    return this.listeners.on(event, listener)
  }

  off<K extends keyof ChatChannelEvents>(event: K, listener: (payload: ChatChannelEvents[K]) => unknown): void {
    this.listeners.off(event, listener)
  }

  /** Asks the service; false when the channel is not open. */
  sendMessage(prompt: AgentPrompt): boolean {
    const start = startFrame(prompt)
    if (!this.connection.send(JSON.stringify(start))) return false
    this.forgetTurn()
    this.pendingStart = start
    return true
  }

  /**
   * Stops the turn, or the prompt that no turn has answered yet. False when there is none, and when the service will hear of
   * it only after the next reconnection. `closeAfter` closes the channel once nothing is left to stop.
   */
  cancelActiveTurn({ closeAfter = false } = {}): boolean {
    const { activeTurn, pendingStart } = this
    const stopped = activeTurn ?? (pendingStart && { requestId: pendingStart.requestId, memoryId: pendingStart.memoryId })
    this.forgetTurn()
    if (stopped) this.cancellations.push(stopped)
    this.closesWhenIdle = closeAfter
    this.closeWhenIdle()
    return !!stopped && this.sendControl('CANCEL', stopped)
  }

  /** Gives the turn up: it is neither resumed nor asked for again. */
  forgetTurn(): void {
    this.activeTurn = null
    this.pendingStart = null
    this.isPlain = false
    this.closesWhenIdle = false
    this.delivery = new ReliableDelivery()
  }

  /** Ends the channel for good. */
  close(): void {
    this.isClosed = true
    this.emit('ended', undefined)
    this.listeners.clear()
    this.connection.close()
    if (agentChatSockets.get(this.id) === this) agentChatSockets.delete(this.id)
  }

  private get isIdle(): boolean {
    return !this.activeTurn && !this.pendingStart && !this.cancellations.length
  }

  private closeWhenIdle(): void {
    if (this.closesWhenIdle && this.isIdle) this.close()
  }

  /** False when a listener refused the event, or nobody listened. */
  private emit<K extends keyof ChatChannelEvents>(event: K, payload: ChatChannelEvents[K]): boolean {
    const { heard, failed, answers } = this.listeners.tell(event, payload)
    return heard && !failed && !answers.includes(false)
  }

  private receive(data: string | ArrayBuffer): void {
    if (typeof data !== 'string') return
    const event = readTurnEvent(data)
    if (event) return this.handleReliableEvent(event)
    this.isPlain = !!this.pendingStart
    this.emit('MESSAGE_CHUNK', { type: 1, content: data })
  }

  private handleReliableEvent(event: AgentTurnEvent): void {
    if (event.turnId && event.eventId && !this.isFollowed(event)) this.emit('unfollowed', event)
    const verdict = event.eventId ? this.delivery.judge(event.eventId) : 'new'
    if (verdict === 'repeated') this.sendAck(event)
    if (verdict !== 'new') return

    const { eventType, turnId, eventId, payload } = event
    const chunk = (): AgentChunk => ({ type: 1, content: asText(payload), turnId, eventId, reliable: true })
    switch (eventType) {
      case 'TURN_STARTED':
        return this.startTurn(event)
      case 'OUTPUT':
        return this.deliver(event, 'MESSAGE_CHUNK', chunk())
      case 'END':
        return this.deliver(event, 'MESSAGE_COMPLETE', chunk())
      case 'ERROR_PROTOCOL': {
        const message = textOf(fieldsOf(payload).message, payload) || translateText('Agent 协议处理失败')
        return this.deliver(event, 'error', new AgentProtocolError(message, turnId))
      }
      case 'CANCELLED':
        return this.endCancelled(event)
      case 'CONTROL_ERROR':
        return this.endRefused(event)
    }
  }

  private startTurn(event: AgentTurnEvent): void {
    const start = this.pendingStart
    // Another request id is that of an older prompt, whose answer nobody waits for any more.
    if (start && (!event.requestId || event.requestId === start.requestId)) {
      this.activeTurn = { turnId: event.turnId, memoryId: start.memoryId ?? event.memoryId }
      this.pendingStart = null
      this.emit('started', event.turnId)
    }
    this.acknowledge(event)
  }

  private deliver<K extends 'MESSAGE_CHUNK' | 'MESSAGE_COMPLETE' | 'error'>(
    event: AgentTurnEvent,
    name: K,
    payload: ChatChannelEvents[K],
  ): void {
    if (this.isFollowed(event) && !this.emit(name, payload)) return this.delivery.refuse(event.eventId)
    this.acknowledge(event, name !== 'MESSAGE_CHUNK')
  }

  private endCancelled(event: AgentTurnEvent): void {
    this.sendAck(event)
    this.cancellations = this.cancellations.filter(stopped => !isAbout(event, stopped))
    // Stopped from elsewhere.
    if (this.isFollowed(event)) this.loseTurn()
    this.closeWhenIdle()
  }

  /** The service does not do what it was told. It may only have been too late to stop a turn. */
  private endRefused(event: AgentTurnEvent): void {
    const { activeTurn, pendingStart, cancellations } = this
    const late = cancellations.findIndex(stopped => isAbout(event, stopped))
    if (late >= 0) {
      cancellations.splice(late, 1)
      return this.closeWhenIdle()
    }
    const reason = textOf(event.payload) || translateText('任务控制失败')
    if (activeTurn && isAbout(event, activeTurn)) return this.loseTurn(reason)
    if (!pendingStart || event.turnId || !isAbout(event, pendingStart)) return
    this.forgetTurn()
    this.emit('error', new AgentRefusal(reason, ''))
  }

  private loseTurn(reason?: string): void {
    this.forgetTurn()
    this.emit('lost', reason)
  }

  private isFollowed(event: AgentTurnEvent): boolean {
    return event.turnId === this.activeTurn?.turnId
  }

  private acknowledge(event: AgentTurnEvent, ends = false): void {
    const isFollowed = this.isFollowed(event)
    if (isFollowed && event.eventId) this.delivery.take(event.eventId)
    this.sendAck(event)
    if (isFollowed && ends) this.forgetTurn()
  }

  private sendAck({ turnId, eventId, memoryId }: AgentTurnEvent): void {
    if (!turnId || !eventId) return
    const conversation = memoryId ?? this.activeTurn?.memoryId ?? this.pendingStart?.memoryId ?? null
    this.sendControl('ACK', { turnId, memoryId: conversation, lastAckEventId: eventId })
  }

  private sendControl(command: 'ACK' | 'RESUME' | 'CANCEL', fields: object): boolean {
    const nothing = { memoryId: null, turnId: null, requestId: null, lastAckEventId: null }
    return this.connection.send(agentControlFrame(command, { ...nothing, ...fields }))
  }

  private resumeReliableTurn(): void {
    const { activeTurn, pendingStart, isPlain } = this
    for (const stopped of this.cancellations) this.sendControl('CANCEL', stopped)
    if (activeTurn) this.sendControl('RESUME', { ...activeTurn, lastAckEventId: this.delivery.lastAckEventId })
    else if (isPlain) this.loseTurn()
    else if (pendingStart) this.connection.send(JSON.stringify(pendingStart))
  }
}
