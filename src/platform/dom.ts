import { nextTick, onScopeDispose, watch, type Ref } from 'vue'

/** Listens on an element for as long as it stands; never holds up scrolling. `capture`: before whoever listens inside it. */
export function useEventListener<K extends keyof HTMLElementEventMap>(
  element: Readonly<Ref<HTMLElement | null | undefined>>,
  name: K,
  listener: (event: HTMLElementEventMap[K]) => void,
  { capture = false } = {},
): void {
  watch(
    element,
    (target, _, onCleanup) => {
      target?.addEventListener(name, listener, { passive: true, capture })
      onCleanup(() => target?.removeEventListener(name, listener, capture))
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

/** What an element scrolls in; null for the window. */
const scrollerOf = ({ parentElement: box }: Element): Element | null =>
  !box || /auto|scroll/.test(getComputedStyle(box).overflowY) ? box : scrollerOf(box)

/** Tells whether an element is on the screen or no further below or above it than `margin`, whenever that changes. */
export function useNearScreen(
  element: Readonly<Ref<HTMLElement | null | undefined>>,
  listener: (near: boolean) => void,
  margin = '600px',
): void {
  watch(
    element,
    (target, _, onCleanup) => {
      if (!target) return
      const observer = new IntersectionObserver(entries => listener(entries.at(-1)!.isIntersecting), {
        // A margin around the screen doesn't reach into what scrolls inside it.
        root: parseFloat(margin) ? scrollerOf(target) : null,
        rootMargin: `${margin} 0px`,
      })
      observer.observe(target)
      onCleanup(() => observer.disconnect())
    },
    { immediate: true, flush: 'post' },
  )
}

/** Hears whenever anything scrolls, so also what a component stands in. */
export function useScrolling(listener: () => void): void {
  addEventListener('scroll', listener, { capture: true, passive: true })
  onScopeDispose(() => removeEventListener('scroll', listener, true))
}

const focus = (target: Element | null | undefined) => target instanceof HTMLElement && target.focus({ preventScroll: true })

/** Screen readers follow the focus: to the title of a page that has opened, and back to what had opened the next one. */
export function usePageFocus(page: Readonly<Ref<HTMLElement | null>>, isCovered: () => boolean): { toTitle(): void } {
  // A question may have stood between a press and the page that it opened.
  let last: HTMLElement | undefined
  useEventListener(page, 'focusin', ({ target }) => (last = target as HTMLElement))
  watch(isCovered, async covered => {
    await nextTick()
    // A field would bring up the keyboard.
    if (!covered && page.value?.contains(last!) && !last?.matches('input, textarea')) focus(last)
  })
  return {
    toTitle() {
      const title = page.value?.querySelector('h1')
      if (!title || page.value!.contains(document.activeElement)) return
      title.tabIndex = -1
      focus(title)
    },
  }
}

/** What opens over the page takes the focus, unless something in it has, and gives it back as it closes. */
export function useOwnFocus(element: Readonly<Ref<HTMLElement | null | undefined>>, isOpen: () => unknown): void {
  let before: Element | null = null
  watch(
    isOpen,
    async open => {
      if (open) before = document.activeElement
      await nextTick()
      const isInside = element.value?.contains(document.activeElement)
      if (open && !isInside) focus(element.value)
      if (!open && isInside) focus(before)
    },
    { immediate: true },
  )
}

/** Hears of every press that begins beside an element, wherever it goes. */
export function usePressBeside(element: Readonly<Ref<HTMLElement | null>>, listener: () => void): void {
  const listen = ({ target }: Event) => void (element.value?.contains(target as Node) || listener())
  addEventListener('pointerdown', listen, true)
  onScopeDispose(() => removeEventListener('pointerdown', listen, true))
}

/** An iPhone shows only films on the whole screen, in a player of its own. */
type Film = HTMLVideoElement & { webkitEnterFullscreen?: () => void }

export const canFillScreen = (film: Film | null): boolean => document.fullscreenEnabled || !!film?.webkitEnterFullscreen

/** Shows a film, with all that stands around it in `box`, on the whole screen, or where it was before. */
export function fillScreen(box: HTMLElement, film: Film): void {
  if (document.fullscreenElement) void document.exitFullscreen()
  else if (document.fullscreenEnabled) void box.requestFullscreen()
  else film.webkitEnterFullscreen?.()
}

/** A place in the app's frame, in pixels. */
export interface Box {
  left: number
  top: number
  width: number
  height: number
}

export const appSize = (): { width: number; height: number } => ({
  width: document.body.clientWidth,
  height: document.body.clientHeight,
})

/** Brings an element into sight and tells where it stands, at once and whenever that changes. Those of covered pages do not count. */
export function followElement(selector: string, tell: (box: Box) => void): () => void {
  let told = ''
  let frame = 0
  const look = () => {
    frame = requestAnimationFrame(look)
    const element = [...document.querySelectorAll(selector)].find(one => one.getClientRects().length && !one.closest('[inert]'))
    if (!element) return
    if (!told) element.scrollIntoView({ block: 'nearest', inline: 'center' })
    const app = document.body.getBoundingClientRect()
    const { left, top, width, height } = element.getBoundingClientRect()
    const box = { left: left - app.left, top: top - app.top, width, height }
    const news = JSON.stringify([box, appSize()])
    if (news !== told) tell(box)
    told = news
  }
  look()
  return () => cancelAnimationFrame(frame)
}
