import { numberOf } from '@/core/answer'

const FRAME_MS = 16

interface Counting {
  fromBase?: number
  fromOther?: number
  toBase?: number
  toOther?: number
  duration?: number
  onUpdate: (frame: { basePercent: number; otherPercent: number; done: boolean }) => void
}

/** Counts both percentages to their new values, slower towards the end. Call the answer to stop. */
export function animateQuotaPercent({ fromBase, fromOther, toBase, toOther, duration = 700, onUpdate }: Counting): () => void {
  const start = Date.now()
  const timer = setInterval(() => {
    const part = Math.min(1, (Date.now() - start) / duration)
    const eased = 1 - (1 - part) ** 3
    const between = (from: unknown, to: unknown) => numberOf(from) + (numberOf(to) - numberOf(from)) * eased
    const done = part === 1
    if (done) clearInterval(timer)
    onUpdate({ basePercent: between(fromBase, toBase), otherPercent: between(fromOther, toOther), done })
  }, FRAME_MS)
  return () => clearInterval(timer)
}
