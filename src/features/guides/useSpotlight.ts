import { shallowRef, watch } from 'vue'
import { appSize, followElement, type Box } from '@/platform/dom'

/**
 * Where the element stands that a coach mark points at, wherever it moves, and how large the app is. While an element is not
 * there, the place before it stays; without a selector there is none.
 */
export function useSpotlight(selector: () => string | undefined) {
  const element = shallowRef<Box>()
  const screen = shallowRef(appSize())
  watch(
    selector,
    (wanted, _, onCleanup) => {
      if (!wanted) return (element.value = undefined)
      onCleanup(
        followElement(wanted, box => {
          element.value = box
          screen.value = appSize()
        }),
      )
    },
    { immediate: true },
  )
  return { element, screen }
}
