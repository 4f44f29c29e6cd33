import { isAppInFront } from '@/platform/app'

const INTERVAL_MS = 30_000
const DEAD_AFTER_MS = 60_000

/** Knows whether a connection still works. In the background one can break unnoticed. */
export class Heartbeat {
  private heartbeatTimer?: ReturnType<typeof setInterval>
  private lastHeartbeatTime = 0

  /** `ask` is answered only over a connection that works; `giveUp` is called when no sign of life has come for too long. */
  constructor(
    private readonly ask: () => Promise<unknown>,
    private readonly giveUp: () => void,
  ) {}

  startHeartbeat(): void {
    this.stopHeartbeat()
    this.updateHeartbeat()
    this.heartbeatTimer = setInterval(() => this.beat(), INTERVAL_MS)
  }

  stopHeartbeat(): void {
    clearInterval(this.heartbeatTimer)
  }

  /** The service has given a sign of life. */
  updateHeartbeat(): void {
    this.lastHeartbeatTime = Date.now()
  }

  isAlive(): boolean {
    return Date.now() - this.lastHeartbeatTime <= DEAD_AFTER_MS
  }

  private beat(): void {
    if (!isAppInFront()) return
    if (!this.isAlive()) return this.giveUp()
    this.ask().then(
      () => this.updateHeartbeat(),
      () => undefined,
    )
  }
}
