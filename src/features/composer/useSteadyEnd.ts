import { type Ref } from 'vue'
import { useEventListener, useResize } from '@/platform/dom'

/**
 * For a page that people write at the bottom of: what stands right above the input stays there while the keyboard opens and
 * the input grows, and `list` gives way at its top.
 */
export function useSteadyEnd(list: Readonly<Ref<HTMLElement | null | undefined>>): void {
  /** How far down the list can be seen, and how much of it. */
  let end = 0
  let height = 0
  const note = ({ scrollTop, clientHeight }: HTMLElement) => {
    end = scrollTop + clientHeight
    height = clientHeight
  }
  useEventListener(list, 'scroll', ({ target }) => note(target as HTMLElement))
  useResize(list, element => {
    // Its page is not on the screen.
    if (!element.clientHeight) return
    if (height && element.clientHeight !== height) element.scrollTop = end - element.clientHeight
    note(element)
  })
}
