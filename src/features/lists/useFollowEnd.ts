import type { Ref } from 'vue'
import { useEventListener, useResize } from '@/platform/dom'

type Element = Readonly<Ref<HTMLElement | null | undefined>>

/** So close to the end the user follows it again, in pixels. */
const NEAR_END = 150

/** Keeps the end of a growing list on the screen until the user scrolls up. `forGood`: from then on they read undisturbed. */
export function useFollowEnd(scroller: Element, content: Element, { forGood = false } = {}): { follows: boolean } {
  const state = { follows: true }
  let lastTop = 0

  useEventListener(scroller, 'scroll', () => {
    const { scrollTop, scrollHeight, clientHeight } = scroller.value!
    const isNearEnd = scrollHeight - scrollTop - clientHeight < NEAR_END
    if (isNearEnd && !forGood) state.follows = true
    else if (scrollTop < lastTop - 3) state.follows = false
    lastTop = scrollTop
    // Else the browser moves up when something goes above the screen, as if the user had done so.
    scroller.value!.style.overflowAnchor = state.follows ? 'none' : ''
  })
  if (forGood) for (const move of ['touchmove', 'wheel'] as const) useEventListener(scroller, move, () => (state.follows = false))
  useResize(content, () => {
    if (state.follows) scroller.value!.scrollTop = scroller.value!.scrollHeight
  })
  return state
}
