import { shallowRef, watch } from 'vue'
import { appSize, followElement, type Box } from '@/platform/dom'

const PATIENCE_MS = 300

/**
 * Where the element stands that a coach mark points at, wherever it moves, and how large the app is. An element that is not
 * there soon has its place at `fallback`; without one, the place of the element before it stays.
 */
export function useSpotlight(selector: () => string | undefined, fallback?: (screen: { width: number }) => Box) {
  const element = shallowRef<Box>()
  const screen = shallowRef(appSize())
  watch(
    selector,
    (wanted, _, onCleanup) => {
      if (!wanted || fallback) element.value = undefined
      if (!wanted) return
      const stopFollowing = followElement(wanted, box => {
        element.value = box
        screen.value = appSize()
      })
      const timer = setTimeout(() => (element.value ??= fallback?.(screen.value)), PATIENCE_MS)
      onCleanup(() => {
        stopFollowing()
        clearTimeout(timer)
      })
    },
    { immediate: true },
  )
  return { element, screen }
}
