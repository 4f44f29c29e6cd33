import { fieldsOf, numberOf, textOf } from '@/core/answer'
import { onSessionEnd } from '@/core/sessionLife'
import { storage } from '@/platform/storage'
import { agentAddress, agentConnection, agentControlFrame } from './agentConnection'
import { RELIABLE_PROTOCOL, type AgentCommonFrame } from './agentVocabulary'
import { FrameReader } from './frameReader'
import { Listeners, type Reception } from './listeners'
import { ReconnectingSocket, type ConnectionEvents } from './reconnectingSocket'
import { ReliableDelivery } from './reliableDelivery'

/** What the channel tells its listeners. */
interface CommonChannelEvents {
  open: { isReused?: boolean }
  close: { code: number; reason: string }
  error: Error
  /** Every frame; text that is no frame comes as `raw`. */
  message: AgentCommonFrame & { raw?: string }
  connectionTimeout: void
  /** Ten attempts to reconnect have failed; the channel goes on trying. */
  maxReconnectAttemptsReached: void
  chunkedError: { incomplete: string }
}

/** The channels of the signed-in account, by account and session. */
export const agentCommonSockets = new Map<string, AgentCommonSocket>()
onSessionEnd(() => agentCommonSockets.forEach(channel => channel.close()))

/**
 * What the agent service pushes to one conversation. A reliable frame is acknowledged once all its listeners have taken
 * it, those that answer with a promise when that is kept. One that is refused comes again after the next reconnection, and
 * until then all newer ones wait.
 */
export class AgentCommonSocket {
  readonly connectionKey: string
  readonly reliableStateStorageKey: string
  private readonly listeners = new Listeners<CommonChannelEvents>()
  private readonly delivery: ReliableDelivery
  /** Reliable frames are handled one after another. */
  private queue = Promise.resolve()
  private reader = new FrameReader()
  private isClosed = false

  private readonly connection = new ReconnectingSocket(
    { ...agentConnection, address: () => agentAddress(`common/${this.accountId}/${this.sessionId}`), staysClosed: () => true },
    {
      onOpen: event => {
        this.reader = new FrameReader()
        this.emit('open', event)
        this.sendReliableControl('RESUME', this.delivery.lastAckEventId)
      },
      onMessage: data => typeof data === 'string' && this.receive(data),
      onTimeout: () => this.emit('connectionTimeout', undefined),
      onReconnectFailed: () => this.emit('maxReconnectAttemptsReached', undefined),
      onError: error => this.emit('error', error),
      onClose: event => this.emit('close', event),
    },
  )

  constructor(
    readonly accountId: string,
    readonly sessionId: string,
  ) {
    this.connectionKey = `${accountId}_${sessionId}`
    this.reliableStateStorageKey = `agent_common_ack_${this.connectionKey}`
    this.delivery = new ReliableDelivery(textOf(storage.get(this.reliableStateStorageKey)) || null)
  }

  get isConnected(): boolean {
    return this.connection.isConnected
  }

  /** Open, opening or about to reconnect. */
  get isActive(): boolean {
    return this.connection.isActive
  }

  getConnectionState(): ReturnType<ReconnectingSocket['getConnectionState']> {
    return this.connection.getConnectionState()
  }

  /** Only for a signed-in account, and only until the channel was closed: the registry has another one then. */
  connect(options: ConnectionEvents = {}): void {
    if (this.accountId && !this.isClosed) this.connection.connect(options)
  }

  on<K extends keyof CommonChannelEvents>(event: K, listener: (payload: CommonChannelEvents[K]) => unknown): () => void {
    return this.listeners.on(event, listener)
  }

  off<K extends keyof CommonChannelEvents>(event: K, listener: (payload: CommonChannelEvents[K]) => unknown): void {
    this.listeners.off(event, listener)
  }

  /** Ends the channel for good. */
  close(): void {
    this.isClosed = true
    this.listeners.clear()
    this.connection.close()
    if (agentCommonSockets.get(this.connectionKey) === this) agentCommonSockets.delete(this.connectionKey)
  }

  private emit<K extends keyof CommonChannelEvents>(event: K, payload: CommonChannelEvents[K]): Reception {
    return this.listeners.tell(event, payload)
  }

  private sendReliableControl(command: 'ACK' | 'RESUME', lastAckEventId: string | null): void {
    this.connection.send(agentControlFrame(command, { lastAckEventId }))
  }

  private receive(text: string): void {
    const reading = this.reader.read(text)
    if (!reading) return
    if ('cut' in reading) this.emit('chunkedError', { incomplete: reading.cut })
    else if ('raw' in reading) this.emit('message', reading)
    else this.take(reading.frame as AgentCommonFrame)
  }

  /** Plain frames may overtake reliable ones that wait for their listeners. */
  private take(frame: AgentCommonFrame | null): void {
    if (frame === null) return
    const { protocolVersion, eventId } = fieldsOf(frame)
    const id = textOf(eventId)
    if (id && numberOf(protocolVersion) >= RELIABLE_PROTOCOL)
      this.queue = this.queue.then(() => this.deliver(frame, id)).catch(reportError)
    else this.emit('message', frame)
  }

  private async deliver(frame: AgentCommonFrame, eventId: string): Promise<void> {
    const verdict = this.delivery.judge(eventId)
    if (verdict === 'early') return
    if (verdict === 'new') {
      const { heard, failed, answers } = this.emit('message', frame)
      const promises = await Promise.allSettled(answers)
      if (!heard || failed || promises.some(({ status }) => status === 'rejected')) return this.delivery.refuse(eventId)
      this.delivery.take(eventId)
      // What the phone cannot remember the server has to.
      if (!storage.set(this.reliableStateStorageKey, eventId)) return
    }
    this.sendReliableControl('ACK', eventId)
  }
}
