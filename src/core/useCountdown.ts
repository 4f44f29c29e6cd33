import { onScopeDispose, ref } from 'vue'

/** Counts seconds down to 0. It follows the clock: the phone may sleep meanwhile. */
export function useCountdown() {
  const left = ref(0)
  let timer: ReturnType<typeof setInterval> | undefined
  const stop = () => clearInterval(timer)
  onScopeDispose(stop)

  function start(seconds: number) {
    const end = Date.now() + seconds * 1000
    const tick = () => {
      left.value = Math.max(0, Math.round((end - Date.now()) / 1000))
      if (!left.value) stop()
    }
    stop()
    timer = setInterval(tick, 1000)
    tick()
  }
  return { left, start, stop }
}
