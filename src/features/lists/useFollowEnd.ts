import { ref, type Ref } from 'vue'
import { useEventListener, useResize } from '@/platform/dom'

type Element = Readonly<Ref<HTMLElement | null | undefined>>

/** How close to the end the user follows it again, in pixels. */
const NEAR_END = 150
/** What grows so soon after a tap was folded open by it, in milliseconds. */
const TAP = 300
/** What moves so soon after a finger or a wheel was moved by it. */
const PULL = 300

/**
 * Keeps the end of a growing list in sight until the user scrolls up. Whoever reads further up keeps what stands right above the
 * keyboard or the input, however these grow. `forGood`: once they have moved, they read undisturbed.
 */
export function useFollowEnd(scroller: Element, content: Element, { forGood = false } = {}) {
  const follows = ref(true)
  /** What was seen last. */
  let [top, height, room] = [0, 0, 0]
  let [tappedAt, pulledAt] = [-Infinity, -Infinity]

  const distanceToEnd = ({ scrollHeight, scrollTop, clientHeight }: HTMLElement) => scrollHeight - scrollTop - clientHeight
  const isNearEnd = (element: HTMLElement) => distanceToEnd(element) < NEAR_END
  const note = ({ scrollTop, scrollHeight, clientHeight }: HTMLElement) =>
    ([top, height, room] = [scrollTop, scrollHeight, clientHeight])

  function settle(isTapped: boolean) {
    const element = scroller.value
    // Its page is not on the screen.
    if (!element?.clientHeight) return
    if (follows.value && isTapped) follows.value = isNearEnd(element)
    else if (follows.value) element.scrollTop = element.scrollHeight
    else if (room && element.clientHeight !== room) element.scrollTop = top + room - element.clientHeight
    note(element)
  }
  useResize(content, () => settle(performance.now() - tappedAt < TAP))
  useResize(scroller, () => settle(false))
  useEventListener(scroller, 'click', () => (tappedAt = performance.now()), { capture: true })

  useEventListener(scroller, 'scroll', () => {
    const element = scroller.value!
    const way = element.scrollTop - top
    // An iPhone's list springs back to its end, and one that shrinks moves by itself, also where it has grown again by now.
    const isAtEnd = distanceToEnd(element) <= 1
    const isLeft = performance.now() - pulledAt < PULL ? !isAtEnd : !isNearEnd(element)
    if (way < -1 && isLeft && element.scrollHeight >= height) follows.value = false
    else if ((way > 0 || isAtEnd) && isNearEnd(element) && !forGood) follows.value = true
    note(element)
    // Browsers correct the scroll position when something above the screen changes, which would look like the user scrolling.
    element.style.overflowAnchor = follows.value ? 'none' : ''
  })
  for (const move of ['touchmove', 'wheel'] as const)
    useEventListener(scroller, move, () => {
      pulledAt = performance.now()
      if (forGood) follows.value = false
    })

  return {
    follows,
    toEnd() {
      follows.value = true
      tappedAt = -Infinity
      settle(false)
    },
  }
}
