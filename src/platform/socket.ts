import { shellPlugin } from './native/shell'

export interface SocketOptions {
  url: string
  /** Headers never travel in the address. */
  headers?: Record<string, string>
  /** How long opening may take, in milliseconds. */
  timeout?: number
  onOpen?: () => void
  onMessage?: (data: string | ArrayBuffer) => void
  /** Comes exactly once, also when the socket never opened: then as broken, and after too long with `OPENED_TOO_LATE`. */
  onClose?: (code: number, reason: string) => void
}

export interface Socket {
  /** False when the socket is not open. */
  send(data: string | ArrayBuffer): boolean
  close(code?: number, reason?: string): void
  isOpen(): boolean
  /** Bytes given to `send` that have not left the phone yet. */
  bufferedAmount(): number
}

/** The codes that a socket closes with: one side has ended it, or it broke. */
export const CLOSE_CODES = { ENDED: 1000, BROKEN: 1006 } as const

/** The reason that a socket closes with when it has not opened in time. */
export const OPENED_TOO_LATE = 'timeout'

/**
 * A browser cannot send headers with a socket. Where the server knows this convention, they travel in the list of subprotocols:
 * the first names the convention, the second carries the headers as URL-safe base64 of their JSON text. Any other server would
 * not answer with that name, and the browser would end the connection.
 */
export const HEADER_PROTOCOL = 'headers.v1'

function headerProtocols(headers: Record<string, string>): string[] {
  if (!import.meta.env.VITE_SOCKET_HEADERS || !Object.keys(headers).length) return []
  const bytes = new TextEncoder().encode(JSON.stringify(headers))
  const text = btoa(String.fromCharCode(...bytes))
  return [HEADER_PROTOCOL, text.replaceAll('+', '-').replaceAll('/', '_').replaceAll('=', '')]
}

export function openSocket(options: SocketOptions): Socket {
  const { url, headers = {} } = options
  const socket = shellPlugin('openSocket')?.(url, headers) ?? new WebSocket(url, headerProtocols(headers))
  socket.binaryType = 'arraybuffer'

  let closed = false
  const end = (code: number, reason: string) => {
    if (closed) return
    closed = true
    clearTimeout(timer)
    options.onClose?.(code, reason)
  }
  const timer = setTimeout(() => {
    end(CLOSE_CODES.BROKEN, OPENED_TOO_LATE)
    socket.close()
  }, options.timeout ?? 60_000)

  socket.onopen = () => {
    clearTimeout(timer)
    if (!closed) options.onOpen?.()
  }
  socket.onmessage = event => closed || options.onMessage?.(event.data as string | ArrayBuffer)
  socket.onclose = event => end(event.code, event.reason)

  return {
    send(data) {
      if (closed || socket.readyState !== WebSocket.OPEN) return false
      socket.send(data)
      return true
    },
    close(code: number = CLOSE_CODES.ENDED, reason = '') {
      socket.close(code, reason)
      end(code, reason)
    },
    isOpen: () => !closed && socket.readyState === WebSocket.OPEN,
    bufferedAmount: () => socket.bufferedAmount,
  }
}
