import { isTyping } from './keyboard'
import { pause } from './pause'

/** How often to look, in milliseconds. */
const LOOK = 300

/** Something lies over the page in front that the user has to answer or close. */
const isAsked = (): boolean => [...document.querySelectorAll('[aria-modal="true"]')].some(dialog => !dialog.closest('[inert]'))

let last: Promise<unknown> = Promise.resolve()

/**
 * Resolves once the user neither writes nor has something to answer. What opens by itself waits for that: it would take the keyboard
 * away, or lie over the question. Of several, each has the time to open before the next.
 */
export function whenFree(): Promise<void> {
  const free = last.then(async () => {
    while (isTyping() || isAsked()) await pause(LOOK)
  })
  last = free.then(() => pause(LOOK))
  return free
}
