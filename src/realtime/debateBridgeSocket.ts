import { fieldsOf, jsonOf, textOf, type Fields } from '@/core/answer'
import { wsBaseUrl } from '@/core/config'
import { session } from '@/core/session'
import { onSessionEnd } from '@/core/sessionLife'
import { translateText } from '@/i18n'
import { Listeners } from './listeners'
import { ReconnectingSocket, type ConnectionEvents } from './reconnectingSocket'

export const DEBATE_FRAME_PROGRESS = 61
export const DEBATE_FRAME_SUCCESS = 62
export const DEBATE_FRAME_FAILURE = 63
export const DEBATE_FRAME_TYPES: readonly number[] = [DEBATE_FRAME_PROGRESS, DEBATE_FRAME_SUCCESS, DEBATE_FRAME_FAILURE]

/** How far a deep debate has come, or how it ended. */
interface DebateBridgeFrame {
  type: number
  data: Fields
}

interface BridgeChannelEvents {
  open: { isReused?: boolean }
  frame: DebateBridgeFrame
  error: Error
  close: { code: number; reason: string }
}

/** The bridge channels of the signed-in account, by client id. */
export const bridgeClientRegistry = new Map<string, DebateBridgeSocket>()
onSessionEnd(() => bridgeClientRegistry.forEach(client => client.close()))

function parseFrame(data: unknown): DebateBridgeFrame | undefined {
  const frame = fieldsOf(jsonOf(data))
  const type = Number(frame.type)
  return DEBATE_FRAME_TYPES.includes(type) ? { ...frame, type, data: fieldsOf(frame.data) } : undefined
}

/**
 * Reports the progress of the deep debates that a client started. Nothing is sent again after a break: the next frames tell
 * where the debate is. It reconnects three times and then rests until `connect`.
 */
export class DebateBridgeSocket {
  private readonly listeners = new Listeners<BridgeChannelEvents>()
  private readonly connection = new ReconnectingSocket(
    {
      address: () => `${wsBaseUrl}/bridge/ws/chatServer/${encodeURIComponent(this.clientId)}`,
      headers: () => ({ satoken: session.token }),
      retryDelay: attempt => (attempt <= 3 ? 1500 : undefined),
    },
    {
      onOpen: event => this.listeners.tell('open', event),
      onMessage: data => {
        const frame = parseFrame(data)
        if (frame) this.listeners.tell('frame', frame)
      },
      onError: error => this.listeners.tell('error', error),
      onClose: event => this.listeners.tell('close', event),
    },
  )

  constructor(readonly clientId: string) {}

  get isConnected(): boolean {
    return this.connection.isConnected
  }

  connect(options: ConnectionEvents = {}): void {
    this.connection.connect(options)
  }

  on<K extends keyof BridgeChannelEvents>(event: K, listener: (payload: BridgeChannelEvents[K]) => unknown): () => void {
    return this.listeners.on(event, listener)
  }

  off<K extends keyof BridgeChannelEvents>(event: K, listener: (payload: BridgeChannelEvents[K]) => unknown): void {
    this.listeners.off(event, listener)
  }

  close(): void {
    this.connection.close('manual close')
    if (bridgeClientRegistry.get(this.clientId) === this) bridgeClientRegistry.delete(this.clientId)
  }
}

/** The channel of a client, not connected yet if it is new. */
export function getDebateBridgeSocket(clientId: string | number): DebateBridgeSocket {
  const id = textOf(clientId)
  if (!id) throw new Error(translateText('clientId 不能为空'))
  const client = bridgeClientRegistry.get(id) ?? new DebateBridgeSocket(id)
  bridgeClientRegistry.set(id, client)
  return client
}
