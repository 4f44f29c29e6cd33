const COLORS = ['#ff6b6b', '#ffd93d', '#6bcb77', '#4d96ff', '#ff6bcb', '#9d4edd', '#ff9f45', '#00d9c0']
const SIDES = [
  { x: 0.2, angle: 45 },
  { x: 0.8, angle: 135 },
]

/** The user first reads what the confetti is for. */
const DELAY_MS = 900

/** Throws confetti over whatever is open: from the middle, then from both sides. Call the answer to take it away. */
export function throwConfetti(): () => void {
  const leaving = new AbortController()
  const start = setTimeout(async () => {
    const { default: throwFrom } = await import('canvas-confetti')
    if (leaving.signal.aborted) return
    const look = { colors: COLORS, zIndex: 9999, disableForReducedMotion: true }
    void throwFrom({ ...look, particleCount: 120, spread: 360, startVelocity: 25 })
    const sides = setTimeout(() => {
      for (const { x, angle } of SIDES)
        void throwFrom({ ...look, particleCount: 30, angle, spread: 70, startVelocity: 40, origin: { x, y: 0.6 } })
    }, 150)
    leaving.signal.addEventListener('abort', () => {
      clearTimeout(sides)
      throwFrom.reset()
    })
  }, DELAY_MS)
  return () => {
    clearTimeout(start)
    leaving.abort()
  }
}
