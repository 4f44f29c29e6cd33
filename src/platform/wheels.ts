import { watch, type Ref } from 'vue'

/** The wheels of a picker in `box`: the keys stop once at each, the arrows turn it, and screen readers hear what is chosen. */
export function useWheels(box: Readonly<Ref<HTMLElement | null>>): void {
  function mark() {
    for (const wheel of box.value?.querySelectorAll('.van-picker-column__wrapper') ?? []) {
      wheel.role = 'listbox'
      for (const row of wheel.children as HTMLCollectionOf<HTMLElement>) {
        const isChosen = row.matches('.van-picker-column__item--selected')
        row.role = 'option'
        row.ariaSelected = String(isChosen)
        row.tabIndex = isChosen ? 0 : -1
      }
    }
  }
  watch(
    box,
    (element, _, onCleanup) => {
      if (!element) return
      mark()
      const observer = new MutationObserver(mark)
      observer.observe(element, { subtree: true, childList: true, attributeFilter: ['class'] })
      onCleanup(() => observer.disconnect())
    },
    { immediate: true, flush: 'post' },
  )
}
