import { ref, watch, type Ref } from 'vue'
import { vibrate } from './device'
import { onLongPress } from './longPress'

interface DragSort {
  /** The place of the child that follows the finger, or -1. */
  dragged: Ref<number>
  /** For `@pointerdown` on a child. */
  press(event: PointerEvent, index: number): void
}

/** Lets the user put the children of an element in another order: a long press takes one up, and it follows the finger. */
export function useDragSort(
  list: Readonly<Ref<HTMLElement | null>>,
  { isFixed, move }: { isFixed: (index: number) => boolean; move: (from: number, to: number) => void },
): DragSort {
  const dragged = ref(-1)

  // Whoever drags does not scroll. The browser only asks listeners that were there when the finger came down.
  watch(list, (element, _, onCleanup) => {
    const hold = (event: TouchEvent) => dragged.value >= 0 && event.cancelable && event.preventDefault()
    element?.addEventListener('touchmove', hold, { passive: false })
    onCleanup(() => element?.removeEventListener('touchmove', hold))
  })

  function follow({ clientX: x, clientY: y }: PointerEvent) {
    const place = [...list.value!.children].findIndex(child => {
      const { left, right, top, bottom } = child.getBoundingClientRect()
      return x >= left && x <= right && y >= top && y <= bottom
    })
    if (place < 0 || place === dragged.value || isFixed(place)) return
    move(dragged.value, place)
    dragged.value = place
  }

  return {
    dragged,
    press(event, index) {
      if (isFixed(index)) return
      onLongPress(event, () => {
        dragged.value = index
        vibrate()
        const drag = new AbortController()
        const end = () => {
          drag.abort()
          dragged.value = -1
        }
        addEventListener('pointermove', follow, { signal: drag.signal })
        addEventListener('pointerup', end, { signal: drag.signal })
        addEventListener('pointercancel', end, { signal: drag.signal })
      })
    },
  }
}
