import { fieldsOf, textOf } from '@/core/answer'
import { onSessionEnd } from '@/core/session'
import { translateText } from '@/i18n'
import { storage } from '@/platform/storage'
import { agentAddress, agentConnection, agentControlFrame } from './agentConnection'
import {
  AgentProtocolError,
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
  requestId: string
}

/** What the phone remembers of a running turn, so that it goes on after a restart. */
interface StoredTurn {
  activeTurn: (ActiveTurn & { lastAckEventId: string | null }) | null
  pendingStart: AgentStartFrame | null
}

export interface ChatChannelEvents {
  open: { isReused?: boolean }
  close: { code: number; reason: string }
  error: Error
  MESSAGE_CHUNK: AgentChunk
  MESSAGE_COMPLETE: AgentChunk
  /** The channel was closed for good. */
  ended: void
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
  private readonly reliableStateStorageKey: string
  private readonly listeners = new Listeners<ChatChannelEvents>()
  private activeTurn: ActiveTurn | null = null
  private pendingStart: AgentStartFrame | null = null
  private delivery = new ReliableDelivery()
  /** The user has stopped the turn, and the service has not confirmed it yet. */
  private cancelling?: { closeAfter: boolean }
  private isClosed = false

  private readonly connection = new ReconnectingSocket(
    {
      ...agentConnection,
      address: () => agentAddress(`chat/${this.id}`),
      headers: () => ({ ...agentConnection.headers(), Language: agentSocketLanguage() }),
      staysClosed: () => !this.activeTurn && !this.pendingStart,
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

  constructor(readonly id: string) {
    this.reliableStateStorageKey = `agent_reliable_turn_${id}`
    this.restoreReliableState()
  }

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
    this.persistReliableState()
    return true
  }

  /**
   * Stops the turn, or the prompt that no turn has answered yet. False when there is none, and when the service will hear of
   * it only after the next reconnection. `closeAfter` closes the channel once nothing is left to stop.
   */
  cancelActiveTurn({ closeAfter = false } = {}): boolean {
    if (this.activeTurn || this.pendingStart) this.cancelling = { closeAfter }
    else if (closeAfter) this.close()
    return this.sendCancel()
  }

  /** Gives the turn up: it is neither resumed nor asked for again. */
  forgetTurn(): void {
    this.activeTurn = null
    this.pendingStart = null
    this.cancelling = undefined
    this.delivery = new ReliableDelivery()
    this.persistReliableState()
  }

  /** Ends the channel for good. The next one of the same id takes its turn over. */
  close(): void {
    this.isClosed = true
    this.emit('ended', undefined)
    this.listeners.clear()
    this.connection.close()
    if (agentChatSockets.get(this.id) === this) agentChatSockets.delete(this.id)
  }

  /** False when a listener refused the event, or nobody listened. */
  private emit<K extends keyof ChatChannelEvents>(event: K, payload: ChatChannelEvents[K]): boolean {
    const { heard, failed, answers } = this.listeners.tell(event, payload)
    return heard && !failed && !answers.includes(false)
  }

  private receive(data: string | ArrayBuffer): void {
    if (typeof data !== 'string') return
    const event = readTurnEvent(data)
    if (event) this.handleReliableEvent(event)
    else this.emit('MESSAGE_CHUNK', { type: 1, content: data })
  }

  private handleReliableEvent(event: AgentTurnEvent): void {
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
        this.emit('error', new Error(textOf(payload) || translateText('任务控制失败')))
    }
  }

  private startTurn(event: AgentTurnEvent): void {
    const start = this.pendingStart
    // Another request id is that of an older prompt, whose answer nobody waits for any more.
    if (start && (!event.requestId || event.requestId === start.requestId)) {
      this.activeTurn = { turnId: event.turnId, memoryId: start.memoryId ?? event.memoryId, requestId: start.requestId }
      this.pendingStart = null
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
    const { cancelling, pendingStart } = this
    const wasPending = pendingStart && (event.requestId ? event.requestId === pendingStart.requestId : cancelling)
    const wasOurs = wasPending || this.isFollowed(event)
    this.sendAck(event)
    if (!wasOurs) return
    this.forgetTurn()
    if (cancelling?.closeAfter) this.close()
  }

  private isFollowed(event: AgentTurnEvent): boolean {
    return event.turnId === this.activeTurn?.turnId
  }

  private acknowledge(event: AgentTurnEvent, ends = false): void {
    const isFollowed = this.isFollowed(event)
    if (isFollowed && event.eventId) this.delivery.take(event.eventId)
    // What the phone cannot remember the service has to.
    if (!isFollowed || this.persistReliableState()) this.sendAck(event)
    if (isFollowed && ends) this.forgetTurn()
  }

  private sendAck({ turnId, eventId, memoryId }: AgentTurnEvent): void {
    if (!turnId || !eventId) return
    const conversation = memoryId ?? this.activeTurn?.memoryId ?? this.pendingStart?.memoryId ?? null
    this.sendControl('ACK', { turnId, memoryId: conversation, lastAckEventId: eventId })
  }

  private sendCancel(): boolean {
    const { activeTurn, pendingStart } = this
    if (activeTurn) return this.sendControl('CANCEL', { turnId: activeTurn.turnId, memoryId: activeTurn.memoryId })
    return !!pendingStart && this.sendControl('CANCEL', { requestId: pendingStart.requestId, memoryId: pendingStart.memoryId })
  }

  private sendControl(command: 'ACK' | 'RESUME' | 'CANCEL', fields: object): boolean {
    const nothing = { memoryId: null, turnId: null, requestId: null, lastAckEventId: null }
    return this.connection.send(agentControlFrame(command, { ...nothing, ...fields }))
  }

  private resumeReliableTurn(): void {
    const { activeTurn, pendingStart, cancelling } = this
    // What the user has stopped must neither go on nor begin.
    if (cancelling) this.sendCancel()
    else if (activeTurn) {
      const { turnId, memoryId } = activeTurn
      this.sendControl('RESUME', { turnId, memoryId, lastAckEventId: this.delivery.lastAckEventId })
    } else if (pendingStart) this.connection.send(JSON.stringify(pendingStart))
  }

  private restoreReliableState(): void {
    const { activeTurn, pendingStart } = fieldsOf(storage.get(this.reliableStateStorageKey)) as Partial<StoredTurn>
    this.pendingStart = pendingStart ?? null
    if (!activeTurn) return
    const { lastAckEventId, ...turn } = activeTurn
    this.activeTurn = turn
    this.delivery = new ReliableDelivery(lastAckEventId)
  }

  private persistReliableState(): boolean {
    const { activeTurn, pendingStart } = this
    if (!activeTurn && !pendingStart) {
      storage.remove(this.reliableStateStorageKey)
      return true
    }
    const { lastAckEventId } = this.delivery
    const stored: StoredTurn = { activeTurn: activeTurn && { ...activeTurn, lastAckEventId }, pendingStart }
    return storage.set(this.reliableStateStorageKey, stored)
  }
}
