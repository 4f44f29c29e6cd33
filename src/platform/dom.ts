import { watch, type Ref } from 'vue'

/** Listens on an element for as long as it stands; never holds up scrolling. */
export function useEventListener<K extends keyof HTMLElementEventMap>(
  element: Readonly<Ref<HTMLElement | null | undefined>>,
  name: K,
  listener: (event: HTMLElementEventMap[K]) => void,
): void {
  watch(
    element,
    (target, _, onCleanup) => {
      target?.addEventListener(name, listener, { passive: true })
      onCleanup(() => target?.removeEventListener(name, listener))
    },
    { immediate: true, flush: 'post' },
  )
}
