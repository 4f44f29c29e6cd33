import type { Socket, SocketOptions } from '@/platform/socket'

/** For tests: a socket whose far end is the test itself. */
export class FakeSocket implements Socket {
  /** All that were opened, the latest first. */
  static readonly all: FakeSocket[] = []
  readonly sent: Record<string, unknown>[] = []
  private state: 'opening' | 'open' | 'closed' = 'opening'

  constructor(readonly options: SocketOptions) {
    FakeSocket.all.unshift(this)
  }

  static get latest(): FakeSocket {
    return FakeSocket.all[0]!
  }

  open(): void {
    this.state = 'open'
    this.options.onOpen?.()
  }

  receive(frame: object | string): void {
    this.options.onMessage?.(typeof frame === 'string' ? frame : JSON.stringify(frame))
  }

  /** The connection ends from the other side. */
  end(code = 1006, reason = ''): void {
    this.state = 'closed'
    this.options.onClose?.(code, reason)
  }

  send(data: string | ArrayBuffer): boolean {
    if (this.state === 'open') this.sent.push(typeof data === 'string' ? JSON.parse(data) : { bytes: data.byteLength })
    return this.state === 'open'
  }

  close(code = 1000, reason = ''): void {
    this.end(code, reason)
  }

  isOpen = (): boolean => this.state === 'open'
  bufferedAmount = (): number => 0
}
