import { onScopeDispose, ref } from 'vue'

const CELLS = 8
const STEP_MS = 75

/** The highlight that runs around the prize board; -1 while no cell has it. It ends with the page. */
export function useSpin() {
  const ring = ref(-1)
  let timer: ReturnType<typeof setTimeout> | undefined
  const stop = () => clearTimeout(timer)
  onScopeDispose(stop)

  function clear() {
    stop()
    ring.value = -1
  }

  function start() {
    clear()
    timer = setInterval(() => (ring.value = (ring.value + 1) % CELLS), STEP_MS)
  }

  /** Slows down over three to five more rounds. */
  async function stopAt(target: number) {
    stop()
    const from = Math.max(0, ring.value)
    const rounds = 3 + Math.floor(Math.random() * 3)
    const steps = CELLS * rounds + ((target - from + CELLS) % CELLS)
    for (let step = 1; step <= steps; step++) {
      ring.value = (from + step) % CELLS
      await new Promise(resolve => (timer = setTimeout(resolve, Math.round(55 + 190 * (step / steps) ** 3))))
    }
  }

  return { ring, start, stop, stopAt, clear }
}
