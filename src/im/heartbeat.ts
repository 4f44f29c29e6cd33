import { isAppInFront } from '@/platform/app'

const INTERVAL_MS = 30_000
const DEAD_AFTER_MS = 60_000

/** Knows whether a connection still works. In the background one can break unnoticed. */
export class Heartbeat {
  private timer?: ReturnType<typeof setInterval>
  private heardAt = 0

  /** `ask` is answered only over a connection that works; `giveUp` is called when no sign of life has come for too long. */
  constructor(
    private readonly ask: () => Promise<unknown>,
    private readonly giveUp: () => void,
  ) {}

  start(): void {
    this.stop()
    this.hear()
    this.timer = setInterval(() => this.beat(), INTERVAL_MS)
  }

  stop(): void {
    clearInterval(this.timer)
  }

  /** The service has given a sign of life. */
  hear(): void {
    this.heardAt = Date.now()
  }

  isAlive(): boolean {
    return Date.now() - this.heardAt <= DEAD_AFTER_MS
  }

  private beat(): void {
    if (!isAppInFront()) return
    if (!this.isAlive()) return this.giveUp()
    this.ask().then(
      () => this.hear(),
      () => undefined,
    )
  }
}
