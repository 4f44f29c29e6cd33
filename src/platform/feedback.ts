import { computed, shallowReactive, shallowRef } from 'vue'
import { addBackHandler, currentPage, onceLeft, type Page } from './pages'

export interface ToastOptions {
  text: string
  kind?: 'none' | 'success' | 'error' | 'info'
  /** In milliseconds; a text that takes longer to read stays longer. */
  duration?: number
}

let lookUp = (text: string): string => text

/** Whatever stands in a toast or an overlay is looked up by this before it is shown. */
export function setTextLookUp(translate: (text: string) => string): void {
  lookUp = translate
}

/** The word that the user is shown now. */
export const shownToast = shallowRef<Required<ToastOptions>>()
let toastTimer: ReturnType<typeof setTimeout> | undefined
let drops: (text: string) => boolean = () => false

/** Every toast is first shown to this filter; true drops it. */
export function setToastFilter(filter: (text: string) => boolean): void {
  drops = filter
}

/** In milliseconds. A Chinese character takes three bytes and as many letters' time. */
const readingTime = (text: string): number => Math.min(10_000, 1000 + 50 * new TextEncoder().encode(text).length)

/** A short word to the user; it replaces the one before it. An empty text only hides that one. */
export function showToast(options: string | ToastOptions): void {
  const toast = { kind: 'none' as const, duration: 2000, ...(typeof options === 'string' ? { text: options } : options) }
  if (drops(toast.text)) return
  clearTimeout(toastTimer)
  const text = lookUp(toast.text)
  shownToast.value = text ? { ...toast, text } : undefined
  toastTimer = setTimeout(() => (shownToast.value = undefined), Math.max(toast.duration, readingTime(text)))
}

interface Overlay {
  text: string
  page?: Page
  stop: () => void
  /** "停止等待" stands there. */
  offersToStop: boolean
  letsType: boolean
}

const overlays = shallowReactive<Overlay[]>([])

/** What covers the page in front now. */
export const shownOverlay = computed(() => overlays.findLast(({ page }) => page === currentPage()))

const PATIENCE_MS = 15_000

/**
 * Covers the page in front until the answer is called. Whoever has waited long is offered to `stop`; a back press offers it at
 * once, or `stops` by itself. With `letsType` the cursor, and with it the keyboard, stays where it is. Pages cover themselves by the
 * ways to wait in `core/waiting.ts`.
 */
export function showOverlay(text: string, stop: () => void, back: 'stops' | 'offersToStop', letsType = false): () => void {
  const overlay: Overlay = shallowReactive({ text: lookUp(text), page: currentPage(), stop, offersToStop: false, letsType })
  const offer = () => (overlay.offersToStop = true)
  const timer = setTimeout(offer, PATIENCE_MS)
  const stopHolding = addBackHandler(() => {
    if (shownOverlay.value !== overlay) return false
    if (back === 'stops' || overlay.offersToStop) stop()
    else offer()
    return true
  })
  overlays.push(overlay)
  return () => {
    clearTimeout(timer)
    stopHolding()
    const place = overlays.indexOf(overlay)
    if (place >= 0) overlays.splice(place, 1)
  }
}

interface Asked<Options, Answer> {
  isOpen: boolean
  options: Options
  answer(given?: Answer): void
}

/** Asks one thing at a time. What is asked next, and another page, take its place and leave it without an answer. */
function createQuestion<Options extends object, Answer>(none: Options) {
  const asked: Asked<Options, Answer> = shallowReactive({ isOpen: false, options: none, answer() {} })
  const ask = (options: Options) =>
    new Promise<Answer | undefined>(resolve => {
      asked.answer()
      const forget = onceLeft(() => asked.answer())
      asked.answer = given => {
        forget()
        asked.isOpen = false
        resolve(given)
      }
      // What it was about stays, for as long as it takes to fade.
      asked.options = options
      asked.isOpen = true
    })
  return { asked, ask }
}

export interface ConfirmOptions {
  title?: string
  text?: string
  confirmText?: string
  /** False leaves only the confirm button. */
  cancelText?: string | false
  /** Paints the confirm button as something that cannot be undone. */
  danger?: boolean
  /** Only the buttons answer; a back press changes nothing. */
  mustAnswer?: boolean
}

const question = createQuestion<ConfirmOptions, boolean>({})
export const shownQuestion = question.asked

/**
 * A back press says no, where the user may. Undefined: another page or the next dialog has taken the place of this one before
 * it was answered.
 */
export const confirm = (options: ConfirmOptions): Promise<boolean | undefined> => question.ask(options)

interface Choice {
  actions: string[]
  title?: string
  text?: string
  /** One for each action, if need be. */
  hints?: string[]
  cancelText?: string
  /** The index of the action that holds now. */
  present?: number
}

const choice = createQuestion<Choice, number>({ actions: [] })
export const shownChoice = choice.asked

/** A list of actions from below; answers the index of the chosen one. A back press and another page choose none. */
export const chooseAction = async (actions: string[], options: Omit<Choice, 'actions'> = {}): Promise<number | 'cancelled'> =>
  (await choice.ask({ actions, ...options })) ?? 'cancelled'
