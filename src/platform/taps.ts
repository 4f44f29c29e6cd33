/** People see only after so long what has changed under their finger, in milliseconds. */
const UNSEEN_MS = 300
/** Whoever is impatient taps again within this time. */
const AGAIN_MS = 1000
/** How far apart two taps at one place may be, in pixels. */
const REACH = 24

const CONTROLS = 'a, button, input, textarea, select, label, summary, [tabindex]:not([role=dialog])'
/** They go on doing the same when they say the opposite. */
const TOGGLES = '[aria-pressed], [aria-expanded], [aria-checked]'

interface Place {
  clientX: number
  clientY: number
}

/** What lies at a place, and since when. */
export interface Sight extends Place {
  time: number
  control?: Element
  words?: string
  about?: string
}

const isNear = (a: Place, b: Place) => Math.max(Math.abs(a.clientX - b.clientX), Math.abs(a.clientY - b.clientY)) <= REACH
const meansTheSame = (a: Sight, b: Sight) => a.control === b.control && a.words === b.words && a.about === b.about

function sightAt({ clientX, clientY }: Place): Sight {
  const control = document.elementFromPoint(clientX, clientY)?.closest(CONTROLS) ?? undefined
  const says = control?.matches(TOGGLES) ? '' : (control?.ariaLabel ?? control?.textContent)
  const about = control?.closest<HTMLElement>('[data-about]')?.dataset.about
  // Numbers count up and down by themselves.
  return { clientX, clientY, time: performance.now(), control, words: says?.replace(/\d/g, ''), about }
}

/**
 * Whether people mean what their finger comes down on. They may not have seen yet what has come to lie there since their last
 * tap; then only another tap on the same thing counts.
 */
export function isMeant(tapped: Sight, lying: Sight, finger: Sight): boolean {
  const isAgain = isNear(tapped, finger) && finger.time - tapped.time < AGAIN_MS
  return !isAgain || meansTheSame(tapped, lying) || finger.time - lying.time >= UNSEEN_MS
}

/**
 * Lets no tap reach what people cannot mean by it. Where a control keeps its words but comes to mean something else, `data-about`
 * around it tells what it is about. Keys and screen readers press without a finger, and are never held up.
 */
export function guardTaps(): void {
  /** What the finger came down on last, and what lies there by now. Nothing once it has moved on: who swipes, looks. */
  let last: { tapped: Sight; lying: Sight } | undefined
  /** Whether the tap of the finger that is down, or has just left, reaches the page. */
  let counts = true
  /** Shows a mouse that there is nothing to be pressed yet. A finger may begin to swipe there. */
  const cover = document.createElement('div')
  let isMouse = false

  function look() {
    cover.remove()
    if (!last) return
    const now = sightAt(last.tapped)
    if (!meansTheSame(now, last.lying)) last.lying = now
    if (!isMouse || isMeant(last.tapped, last.lying, now)) return
    const [left, top] = [now.clientX - REACH, now.clientY - REACH]
    cover.style.cssText = `position: fixed; left: ${left}px; top: ${top}px; z-index: ${2 ** 31 - 1}; padding: ${REACH}px`
    document.documentElement.append(cover)
  }
  function follow(tapped: Sight) {
    const tap = (last = { tapped, lying: tapped })
    const goOn = () => {
      look()
      if (last === tap && performance.now() - tapped.time < AGAIN_MS) requestAnimationFrame(goOn)
    }
    goOn()
  }

  const listen = <K extends keyof WindowEventMap>(name: K, listener: (event: WindowEventMap[K]) => void) =>
    addEventListener(name, listener, { capture: true, passive: name.startsWith('touch') })

  listen('pointerdown', event => {
    isMouse = event.pointerType === 'mouse'
    // On a slow phone the next tap comes before the next frame.
    look()
    const finger = sightAt(event)
    counts = !last || isMeant(last.tapped, last.lying, finger)
    if (counts) follow(finger)
  })
  listen('pointercancel', () => (last = undefined))
  listen('pointerup', event => {
    if (last && !isNear(last.tapped, event)) last = undefined
    if (!last || !counts) return
    const now = sightAt(last.tapped)
    // Something else may have slipped under the finger.
    counts = now.control === last.tapped.control || now.words === last.tapped.words
    if (counts) follow(now)
  })
  for (const name of ['mousedown', 'click'] as const)
    listen(name, event => {
      if (counts || !event.detail) return
      event.preventDefault()
      event.stopImmediatePropagation()
    })

  /** Widgets that follow touches themselves hear of one that does not count only when it turns out to be a swipe. */
  let unheard: TouchEvent | undefined
  listen('touchstart', event => {
    unheard = counts ? undefined : event
    if (unheard) event.stopImmediatePropagation()
  })
  listen('touchmove', ({ touches }) => {
    if (!unheard || (last && isNear(last.tapped, touches[0]!))) return
    counts = true
    unheard.target!.dispatchEvent(unheard)
  })
  for (const name of ['touchend', 'touchcancel'] as const) listen(name, event => unheard && event.stopImmediatePropagation())
}
