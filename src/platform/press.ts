import type { Ref } from 'vue'
import { useEventListener } from './dom'

interface Press {
  /** False leaves the finger alone. */
  onStart?(): boolean
  /** How far the finger is from where it came down, in pixels. */
  onMove?(dx: number, dy: number): void
  onEnd(dx: number, dy: number, ms: number): void
  onCancel?(): void
}

const ROLES = ['button', 'link', 'tab', 'option', 'menuitem', 'menuitemradio', 'checkbox', 'radio', 'switch']
const KEYED = ROLES.map(role => `[tabindex][role=${role}]`).join()

/** Enter and the space bar press what is made like a control without being one; the arrows lead from tab to tab and turn wheels. */
export function pressByKeys(): void {
  addEventListener('keydown', event => {
    const { key, target } = event
    // Tab would lead from a dialog's last control into the page below: the focus returns to the dialog if that is still open.
    const layer = key === 'Tab' && target instanceof HTMLElement && target.closest<HTMLElement>('[aria-modal=true]')
    if (layer) setTimeout(() => !layer.matches('[aria-modal=true]') || layer.contains(document.activeElement) || layer.focus())
    if (event.defaultPrevented || !(target instanceof HTMLElement)) return
    // In a menu the arrow keys move on without choosing.
    if (target.matches('[role=menu], [role=menu] *') && (key === 'ArrowDown' || key === 'ArrowUp')) {
      const next = key === 'ArrowDown' ? target.nextElementSibling : target.previousElementSibling
      const row = target.matches('[role=menu]') ? target.firstElementChild : next
      event.preventDefault()
      return (row as HTMLElement | null)?.focus()
    }
    if (!target.matches(KEYED)) return
    const tab = target.matches('[role=tab]') ? target : undefined
    const option = target.matches('[role=option]') ? target : undefined
    const pressed = {
      Enter: target,
      ' ': target,
      ArrowLeft: tab?.previousElementSibling,
      ArrowRight: tab?.nextElementSibling,
      ArrowUp: option?.previousElementSibling,
      ArrowDown: option?.nextElementSibling,
    }[key]
    if (!(pressed instanceof HTMLElement) || !pressed.matches(KEYED)) return
    event.preventDefault()
    pressed.click()
    pressed.focus()
  })
}

/** Follows one finger on an element. What begins on a child with `data-own-touches` belongs to that child. */
export function usePress(
  element: Readonly<Ref<HTMLElement | null | undefined>>,
  { onStart, onMove, onEnd, onCancel }: Press,
): void {
  let start: { x: number; y: number; time: number } | undefined
  useEventListener(element, 'touchstart', ({ touches, target, timeStamp }) => {
    const isOwn = !(target as Element).closest('[data-own-touches]') && touches.length === 1 && onStart?.() !== false
    const { clientX: x, clientY: y } = touches[0]!
    start = isOwn ? { x, y, time: timeStamp } : undefined
  })
  useEventListener(element, 'touchmove', ({ touches }) => {
    if (start) onMove?.(touches[0]!.clientX - start.x, touches[0]!.clientY - start.y)
  })
  useEventListener(element, 'touchend', ({ changedTouches, timeStamp }) => {
    if (!start) return
    const { x, y, time } = start
    start = undefined
    onEnd(changedTouches[0]!.clientX - x, changedTouches[0]!.clientY - y, timeStamp - time)
  })
  useEventListener(element, 'touchcancel', () => {
    start = undefined
    onCancel?.()
  })
}
