/** Speech is recorded as one channel of 16-bit samples, so many a second. */
export const SAMPLE_RATE = 16_000

/** Turns sound of any rate into 16-bit samples; each is the mean of what was heard in its time. */
export class PcmEncoder {
  private sum = 0
  private heard = 0

  /** `span`: how many samples that come in make one that goes out. */
  constructor(private readonly span: number) {}

  *encode(samples: Iterable<number>): Iterable<number> {
    for (const sample of samples) {
      let rest = 1
      while (this.heard + rest >= this.span) {
        const part = this.span - this.heard
        const mean = (this.sum + sample * part) / this.span
        yield Math.round(Math.max(-1, Math.min(1, mean)) * 0x7fff)
        rest -= part
        this.sum = 0
        this.heard = 0
      }
      this.sum += sample * rest
      this.heard += rest
    }
  }
}
