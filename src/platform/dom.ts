import { onScopeDispose, watch, type Ref } from 'vue'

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

/** Tells of an element's size: when it comes to stand, and at every change. */
export function useResize(
  element: Readonly<Ref<HTMLElement | null | undefined>>,
  listener: (element: HTMLElement) => void,
): void {
  watch(
    element,
    (target, _, onCleanup) => {
      if (!target) return
      const observer = new ResizeObserver(() => listener(target))
      observer.observe(target)
      onCleanup(() => observer.disconnect())
    },
    { immediate: true, flush: 'post' },
  )
}

/** Hears of every press that begins beside an element, wherever it goes. */
export function usePressBeside(element: Readonly<Ref<HTMLElement | null>>, listener: () => void): void {
  const listen = ({ target }: Event) => void (element.value?.contains(target as Node) || listener())
  addEventListener('pointerdown', listen, true)
  onScopeDispose(() => removeEventListener('pointerdown', listen, true))
}
