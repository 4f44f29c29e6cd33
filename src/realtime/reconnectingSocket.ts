import { isOnline, onNetworkChange } from '@/platform/device'
import { CLOSE_CODES, OPENED_TOO_LATE, openSocket, type Socket } from '@/platform/socket'

/** How a kind of channel connects, and what it does when the connection breaks. */
export interface ConnectionRules {
  address: () => string
  headers?: () => Record<string, string>
  /** How long opening may take, in milliseconds. */
  timeout?: number
  /** Milliseconds to wait before an attempt, counted from 1 since the last open; undefined gives up. */
  retryDelay?: (attempt: number) => number | undefined
  /** Without a network, attempts wait until there is one again. */
  waitsForNetwork?: boolean
  /** Whether the server may end the connection for good, by closing it in order. */
  staysClosed?: () => boolean
}

export interface ConnectionEvents {
  /** A socket was requested. */
  onConnect?: () => void
  /** `isReused`: the connection was open already. */
  onOpen?: (event: { isReused?: boolean }) => void
  onMessage?: (data: string | ArrayBuffer) => void
  /** The socket did not open in time. `onClose` follows. */
  onTimeout?: () => void
  /** The connection failed or broke. `onClose` follows, unless no socket could be requested at all. */
  onError?: (error: Error) => void
  onClose?: (event: { code: number; reason: string }) => void
  /** Comes once, after ten attempts in a row have failed; the eleventh and further ones go on. */
  onReconnectFailed?: (error: Error) => void
}

const PATIENCE = 10

/**
 * A connection that lasts longer than its sockets. It holds one at a time, hears only that one, and opens the next as its
 * rules say. `events` are its channel's; whoever calls `connect` brings their own, which are told after them.
 */
export class ReconnectingSocket {
  private socket?: Socket
  private guest: ConnectionEvents = {}
  private attempts = 0
  private cancelRetry?: () => void

  constructor(
    private readonly rules: ConnectionRules,
    private readonly events: ConnectionEvents,
  ) {}

  get isConnected(): boolean {
    return this.socket?.isOpen() ?? false
  }

  /** Open, opening or about to try again. */
  get isActive(): boolean {
    return !!(this.socket ?? this.cancelRetry)
  }

  getConnectionState(): 'DISCONNECTED' | 'CLOSED' | 'OPEN' {
    if (!this.socket) return 'DISCONNECTED'
    return this.isConnected ? 'OPEN' : 'CLOSED'
  }

  connect(guest: ConnectionEvents): void {
    this.guest = { ...guest }
    if (this.isConnected) call(this.guest.onOpen, { isReused: true })
    else this.open()
  }

  send(data: string | ArrayBuffer): boolean {
    return this.socket?.send(data) ?? false
  }

  /** Bytes that wait to leave the phone. */
  bufferedAmount(): number {
    return this.socket?.bufferedAmount() ?? 0
  }

  /** Ends the connection without a further word to anybody, until `connect` opens it again. */
  close(reason = 'Connection closed by client'): void {
    this.guest = {}
    this.release(reason)
  }

  private release(reason: string): void {
    this.cancelRetry?.()
    this.cancelRetry = undefined
    const { socket } = this
    this.socket = undefined
    socket?.close(CLOSE_CODES.ENDED, reason)
  }

  private open(): void {
    this.release('Replaced')
    try {
      const socket: Socket = openSocket({
        url: this.rules.address(),
        headers: this.rules.headers?.(),
        timeout: this.rules.timeout,
        onOpen: () => this.socket === socket && this.opened(),
        onMessage: data => this.socket === socket && this.tell('onMessage', data),
        onClose: (code, reason) => this.socket === socket && this.closed(code, reason),
      })
      this.socket = socket
    } catch (error) {
      return this.tell('onError', error as Error)
    }
    this.tell('onConnect')
  }

  private opened(): void {
    this.attempts = 0
    this.tell('onOpen', {})
  }

  private closed(code: number, reason: string): void {
    this.socket = undefined
    const retries = code !== CLOSE_CODES.ENDED || !this.rules.staysClosed?.()
    if (retries) this.retry()
    if (reason === OPENED_TOO_LATE) this.tell('onTimeout')
    else if (code === CLOSE_CODES.BROKEN) this.tell('onError', new Error('WebSocket connection failed'))
    this.tell('onClose', { code, reason })
  }

  private retry(): void {
    const delay = this.rules.retryDelay?.(++this.attempts)
    if (delay === undefined) return
    const timer = setTimeout(() => this.openWhenOnline(), delay)
    this.cancelRetry = () => clearTimeout(timer)
    if (this.attempts === PATIENCE + 1)
      this.tell('onReconnectFailed', new Error('Max WebSocket reconnection attempts reached, entering persistent reconnect'))
  }

  private openWhenOnline(): void {
    if (!this.rules.waitsForNetwork || isOnline()) return this.open()
    this.cancelRetry = onNetworkChange(online => online && this.open())
  }

  private tell<K extends keyof ConnectionEvents>(name: K, ...payload: Parameters<Required<ConnectionEvents>[K]>): void {
    call(this.events[name], ...payload)
    // Read only now: the channel may have closed itself.
    call(this.guest[name], ...payload)
  }
}

/** A listener that fails never harms the connection. */
function call(listener: ((...payload: never[]) => void) | undefined, ...payload: unknown[]): void {
  try {
    listener?.(...(payload as never[]))
  } catch (error) {
    reportError(error)
  }
}
