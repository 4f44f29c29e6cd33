/** People see only after so long what has changed under their finger, in milliseconds. */
const UNSEEN_MS = 300
/** Whoever is impatient taps again within this time. */
const AGAIN_MS = 1000
/** How far apart two taps at one place may be, in pixels. */
const REACH = 24

const CONTROLS = 'a, button, input, textarea, select, label, summary, [tabindex]:not([role=dialog])'
/** They go on doing the same when they say the opposite. */
const TOGGLES = '[aria-pressed], [aria-expanded], [aria-checked]'

/** A place, and what a tap meets there. */
interface Tap {
  x: number
  y: number
  time: number
  control?: Element
  words?: string
  about?: string
}

const isNear = ({ x, y }: Tap, { clientX, clientY }: MouseEvent) =>
  Math.max(Math.abs(x - clientX), Math.abs(y - clientY)) <= REACH
const meansTheSame = (a: Tap, b: Tap) => a.control === b.control && a.words === b.words && a.about === b.about

/**
 * What comes to lie under a finger as it taps, or right after, takes no tap until people can have seen it. The control that was
 * tapped goes on taking taps while it lies there and says the same. Where one keeps its words but comes to mean something else,
 * `data-about` around it tells what it is about. Keys and screen readers press without a finger, and are never held up.
 */
export function guardTaps(): void {
  /** Lies over the place meanwhile, for widgets that listen to touches themselves. */
  const cover = document.createElement('div')
  cover.style.cssText = `position: fixed; inset: 0 auto auto 0; z-index: ${2 ** 31 - 1}; width: ${2 * REACH}px; height: ${2 * REACH}px`

  function tapAt(x: number, y: number): Tap {
    const element = document.elementsFromPoint(x, y).find(one => one !== cover)
    const control = element?.closest(CONTROLS) ?? undefined
    const says = control?.matches(TOGGLES) ? '' : (control?.ariaLabel ?? control?.textContent)
    const about = control?.closest<HTMLElement>('[data-about]')?.dataset.about
    // Numbers count up and down by themselves.
    return { x, y, time: performance.now(), control, words: says?.replace(/\d/g, ''), about }
  }

  /** The last tap that counted, what lies there since when, and whether that is news. */
  let tapped: Tap | undefined
  let lying: Tap
  let isNews = false
  /** Where the finger came down, unless it came too soon. */
  let pressed: Tap | undefined
  let isTooSoon = false
  let frame = 0

  function look() {
    cancelAnimationFrame(frame)
    if (!tapped) return
    const { x, y, time } = tapped
    const now = tapAt(x, y)
    if (!meansTheSame(now, lying)) lying = now
    isNews = !meansTheSame(now, tapped) && now.time - lying.time < UNSEEN_MS
    cover.style.translate = `${x - REACH}px ${y - REACH}px`
    if (!isNews || isTooSoon) cover.remove()
    else if (!cover.isConnected) document.documentElement.append(cover)
    if (!isNews && now.time - time > AGAIN_MS) tapped = undefined
    frame = requestAnimationFrame(look)
  }
  function watch(tap: Tap) {
    pressed = undefined
    tapped = lying = tap
    look()
  }

  const listen = (name: 'pointerdown' | 'pointerup' | 'mousedown' | 'click', listener: (event: MouseEvent) => void) =>
    addEventListener(name, listener, true)
  listen('pointerdown', event => {
    // On a slow phone the next tap comes before the next frame.
    look()
    isTooSoon = !!tapped && isNews && isNear(tapped, event)
    pressed = isTooSoon ? undefined : tapAt(event.clientX, event.clientY)
    // It may be no tap, but the beginning of a swipe.
    cover.remove()
    if (isTooSoon) event.stopImmediatePropagation()
    // Whoever goes on elsewhere, or scrolls, sees what comes to lie there.
    else tapped = undefined
  })
  listen('pointerup', event => {
    if (!pressed || !isNear(pressed, event)) return
    const now = tapAt(pressed.x, pressed.y)
    isTooSoon = now.control !== pressed.control && now.words !== pressed.words && now.time - pressed.time < UNSEEN_MS
    if (isTooSoon) watch({ ...pressed, time: now.time })
  })
  listen('click', event => {
    if (pressed && isNear(pressed, event)) watch(tapAt(pressed.x, pressed.y))
  })
  for (const name of ['mousedown', 'click'] as const)
    listen(name, event => {
      if (!isTooSoon || !event.detail) return
      event.preventDefault()
      event.stopImmediatePropagation()
      isTooSoon = name === 'mousedown'
    })
}
