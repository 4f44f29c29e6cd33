export interface Point {
  x: number
  y: number
}

const HOLD_MS = 500
/** How far a resting finger may drift, in pixels. */
const DRIFT = 14

/**
 * For `@pointerdown`: calls back when the finger stays where it is for half a second and is not scrolled away. The tap that
 * ends such a press reaches nothing.
 */
export function onLongPress(event: PointerEvent, run: (point: Point) => void): void {
  if (!event.isPrimary || event.button) return
  const { clientX: x, clientY: y, target } = event
  const press = new AbortController()
  const untilLifted = { signal: press.signal, capture: true }
  let isHeld = false

  const timer = setTimeout(() => {
    if (!(target as Element).isConnected) return press.abort()
    isHeld = true
    run({ x, y })
  }, HOLD_MS)
  const giveUp = () => {
    clearTimeout(timer)
    if (!isHeld) press.abort()
  }
  const lift = () => {
    giveUp()
    press.abort()
    if (isHeld) swallowClick()
  }

  const move = (moved: PointerEvent) => Math.max(Math.abs(moved.clientX - x), Math.abs(moved.clientY - y)) > DRIFT && giveUp()
  addEventListener('pointermove', move, untilLifted)
  addEventListener('scroll', ({ target: scroller }) => (scroller as Node).contains(target as Node) && giveUp(), untilLifted)
  addEventListener('pointerup', lift, untilLifted)
  addEventListener('pointercancel', lift, untilLifted)
  // The phone's own menu for links and pictures; iPhones keep it to themselves.
  ;(event.currentTarget as HTMLElement | null)?.style.setProperty('-webkit-touch-callout', 'none')
  addEventListener('contextmenu', menu => menu.preventDefault(), untilLifted)
}

function swallowClick(): void {
  const next = new AbortController()
  addEventListener(
    'click',
    click => {
      click.stopPropagation()
      click.preventDefault()
      next.abort()
    },
    { capture: true, signal: next.signal },
  )
  addEventListener('pointerdown', () => next.abort(), { capture: true, signal: next.signal })
}
