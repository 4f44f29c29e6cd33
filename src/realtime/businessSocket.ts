import { fieldsOf, jsonOf, textOf, type Fields } from '@/core/answer'
import { wsBaseUrl } from '@/core/config'
import { session } from '@/core/session'
import { ReconnectingSocket } from './reconnectingSocket'

const BUSINESS_RECONNECT_DELAY_MS = 3000

/** A friend has registered with the user's invitation. */
export const INVITEE_REGISTERED_EVENT = 31

/** What happened to the account's business, as the server tells of it unasked. Some records come as a text within the frame. */
export function readBusinessEvent(data: unknown): { type: number; record: Fields } {
  const frame = fieldsOf(jsonOf(jsonOf(data)))
  const inner = fieldsOf(jsonOf(jsonOf(frame.data)))
  return {
    type: Number(textOf(frame.type, frame.eventType, inner.type)),
    record: Object.keys(inner).length ? inner : frame,
  }
}

/** Tells `onEvent` of everything that happens to the signed-in account until it is closed. */
export class BusinessSocket {
  private accountId = ''
  private readonly connection = new ReconnectingSocket(
    {
      address: () => `${wsBaseUrl}/ws/business/${encodeURIComponent(this.accountId)}`,
      headers: () => ({ satoken: session.token }),
      retryDelay: () => (session.accountId === this.accountId ? BUSINESS_RECONNECT_DELAY_MS : undefined),
    },
    { onMessage: data => this.onEvent(readBusinessEvent(data)) },
  )

  constructor(private readonly onEvent: (event: ReturnType<typeof readBusinessEvent>) => void) {}

  /** For the account that is signed in now; a connection that stands stays. */
  connect(): void {
    if (this.connection.isActive && this.accountId === session.accountId) return
    this.close()
    this.accountId = session.accountId
    if (this.accountId) this.connection.connect({})
  }

  close(): void {
    this.connection.close('page destroyed')
  }
}
