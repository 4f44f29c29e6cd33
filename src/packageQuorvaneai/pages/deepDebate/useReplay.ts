import { onScopeDispose, reactive, watch } from 'vue'

/** How fast old texts are typed, in letters per millisecond. */
const PACE = 0.4

/**
 * Plays a list that may still grow, one text after another. What was there at the start is typed, what comes later shows at
 * once, in its turn. `shown` texts stand whole, the next one as far as `letters`.
 */
export function useReplay(texts: () => readonly string[]): { shown: number; letters: number } {
  const old = texts().length
  const place = reactive({ shown: 0, letters: 0 })
  let frame = 0
  let lastDraw = 0

  function draw(now: number) {
    frame = 0
    place.letters += (now - (lastDraw || now)) * PACE
    lastDraw = now
    const text = texts()[place.shown]
    if (text !== undefined && place.shown < old && place.letters < text.length) return play()
    Object.assign(place, { shown: Math.min(place.shown + 1, texts().length), letters: 0 })
    if (place.shown < texts().length) play()
    else lastDraw = 0
  }
  const play = () => (frame ||= requestAnimationFrame(draw))

  watch(() => texts().length, play, { immediate: true })
  onScopeDispose(() => cancelAnimationFrame(frame))
  return place
}
