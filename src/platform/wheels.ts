import { watch, type Ref } from 'vue'
import { usePressBeside } from './dom'

/**
 * The wheels of a picker in `box`: the keys stop once at each, the arrows turn it, and screen readers hear which one it is and
 * what is chosen. Whoever presses something else while one turns gets what it would have come to rest at.
 */
export function useWheels(box: Readonly<Ref<HTMLElement | null>>, names: () => readonly string[]): void {
  function mark(element: HTMLElement, labels: readonly string[]) {
    for (const [i, wheel] of element.querySelectorAll('.van-picker-column__wrapper').entries()) {
      wheel.role = 'listbox'
      wheel.ariaLabel = labels[i] ?? null
      for (const row of wheel.children as HTMLCollectionOf<HTMLElement>) {
        const isChosen = row.matches('.van-picker-column__item--selected')
        row.role = 'option'
        row.ariaSelected = String(isChosen)
        row.tabIndex = isChosen ? 0 : -1
      }
    }
  }
  usePressBeside(box, () => {
    for (const wheel of box.value?.querySelectorAll('.van-picker-column__wrapper') ?? [])
      wheel.dispatchEvent(new Event('transitionend'))
  })
  watch(
    box,
    (element, _, onCleanup) => {
      if (!element) return
      const labels = names()
      mark(element, labels)
      const observer = new MutationObserver(() => mark(element, labels))
      observer.observe(element, { subtree: true, childList: true, attributeFilter: ['class'] })
      onCleanup(() => observer.disconnect())
    },
    { immediate: true, flush: 'post' },
  )
}
