import type { Ref } from 'vue'
import { useEventListener } from '@/platform/dom'
import { openPages, pressBack, type Page } from '@/platform/pages'

/** How near to the left edge the finger has to start, in pixels. */
const EDGE = 24
/** How far it has to go until it is clear whether it drags the page away or scrolls it. */
const SURE = 10

/**
 * A finger that starts at the left edge drags the page away; beyond a third of its width, that is a back press. `onSwipe` tells
 * when the page below comes into sight. The answer puts a page back that is being dragged.
 */
export function useSwipeBack(
  element: Readonly<Ref<HTMLElement | null>>,
  page: Page,
  onSwipe: (running: boolean) => void,
): () => void {
  if (page.window.popGesture === 'none' || page.window.isQuit) return () => {}
  let startX: number | undefined
  let startY = 0
  let isDragging = false

  const place = (distance: number) => {
    if (element.value) element.value.style.transform = distance > 0 ? `translateX(${distance}px)` : ''
  }

  useEventListener(element, 'touchstart', ({ touches }) => {
    const { clientX: x, clientY: y } = touches[0]!
    const leadsBack = openPages().length > 1 || page.backHandlers.length > 0
    if (!leadsBack || x - element.value!.getBoundingClientRect().left > EDGE) return
    startX = x
    startY = y
    isDragging = false
    onSwipe(true)
  })

  useEventListener(element, 'touchmove', ({ touches }) => {
    if (startX === undefined) return
    const right = touches[0]!.clientX - startX
    const down = Math.abs(touches[0]!.clientY - startY)
    if (!isDragging && down >= SURE && down > right) return putBack()
    isDragging ||= right >= SURE
    if (isDragging) place(right)
  })

  function letGo(x: number) {
    if (startX === undefined) return
    const distance = x - startX
    startX = undefined
    onSwipe(false)
    if (distance > element.value!.clientWidth / 3) {
      pressBack()
      // The closing page starts to leave from where the finger let go.
      requestAnimationFrame(() => requestAnimationFrame(() => place(0)))
    } else {
      place(0)
      element.value!.animate([{ transform: `translateX(${Math.max(0, distance)}px)` }, { transform: 'none' }], 200)
    }
  }
  useEventListener(element, 'touchend', ({ changedTouches }) => letGo(changedTouches[0]!.clientX))
  // The phone took the touch for something of its own: the page stays.
  const putBack = () => letGo(startX ?? 0)
  useEventListener(element, 'touchcancel', putBack)
  return putBack
}
