import { computed, createApp, h, ref, shallowReactive, shallowRef } from 'vue'
import { addBackHandler, currentPage, onceLeft, type Page } from './pages'

export interface ToastOptions {
  text: string
  kind?: 'none' | 'success' | 'error' | 'info'
  /** In milliseconds; a text that takes longer to read stays longer. */
  duration?: number
}

let lookUp = (text: string): string => text

/** Whatever stands in a toast, an overlay, a dialog or a list of actions is looked up by this before it is shown. */
export function setTextLookUp(translate: (text: string) => string): void {
  lookUp = translate
}
const lookUpAny = (text?: string) => text && lookUp(text)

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
  /** Offered to whoever has waited long. */
  stop?: () => void
}

const overlays = shallowReactive<Overlay[]>([])

/** What covers the page in front now. */
export const shownOverlay = computed(() => overlays.findLast(({ page }) => page === currentPage()))

const PATIENCE_MS = 15_000

/**
 * Covers the page in front while something runs that must not be disturbed; call the answer to end it. After a while the user
 * may `stop` waiting: without one the page is uncovered, and the work goes on.
 */
export function showOverlay(text = '', stop?: () => void): () => void {
  const overlay: Overlay = shallowReactive({ text: lookUp(text), page: currentPage() })
  const timer = setTimeout(() => (overlay.stop = stop ?? end), PATIENCE_MS)
  function end() {
    clearTimeout(timer)
    const place = overlays.indexOf(overlay)
    if (place >= 0) overlays.splice(place, 1)
  }
  overlays.push(overlay)
  return end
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

let endDialog = (_accepted?: boolean) => {}

/**
 * A back press says no, where the user may. Undefined: another page or the next dialog has taken the place of this one before
 * it was answered.
 */
export async function confirm(options: ConfirmOptions): Promise<boolean | undefined> {
  const { title, text, confirmText, cancelText, danger, mustAnswer } = options
  const page = currentPage()
  const { closeDialog, showDialog } = await import('vant/es/dialog')
  endDialog()
  if (page !== currentPage()) return undefined
  return new Promise(resolve => {
    const end = (accepted?: boolean) => {
      stopHolding()
      stopWatching()
      resolve(accepted)
    }
    const stopWatching = onceLeft(() => {
      closeDialog()
      end()
    })
    const stopHolding = addBackHandler(() => {
      if (cancelText === false || mustAnswer) return true
      closeDialog()
      end(false)
      return true
    })
    endDialog = end
    showDialog({
      title: lookUpAny(title),
      message: lookUpAny(text),
      showCancelButton: cancelText !== false,
      cancelButtonText: lookUpAny(cancelText || undefined),
      confirmButtonText: lookUpAny(confirmText),
      confirmButtonColor: danger ? 'var(--color-danger)' : 'var(--color-brand)',
      closeOnPopstate: false,
    }).then(
      () => end(true),
      () => end(false),
    )
  })
}

/**
 * A list of actions from below, with a hint each if need be; answers the index of the chosen one. A back press and another page
 * choose none. `present` is the place of what holds until then.
 */
export async function chooseAction(
  actions: string[],
  {
    title,
    text,
    hints,
    cancelText,
    present,
  }: { title?: string; text?: string; hints?: string[]; cancelText?: string; present?: number } = {},
): Promise<number | 'cancelled'> {
  const page = currentPage()
  const { ActionSheet } = await import('vant/es/action-sheet')
  if (page !== currentPage()) return 'cancelled'
  return new Promise(resolve => {
    const show = ref(false)
    const host = document.createElement('div')
    const close = () => (show.value = false)
    const stopHolding = addBackHandler(() => {
      close()
      return true
    })
    const stopWatching = onceLeft(close)
    const app = createApp({
      render: () =>
        h(ActionSheet, {
          show: show.value,
          'onUpdate:show': (value: boolean) => (show.value = value),
          title: lookUpAny(title),
          description: lookUpAny(text),
          cancelText: lookUpAny(cancelText),
          actions: actions.map((name, i) => ({
            name: lookUp(name),
            subname: lookUpAny(hints?.[i]),
            color: i === present ? 'var(--color-brand)' : undefined,
          })),
          closeOnClickAction: true,
          teleport: 'body',
          onSelect: (_action, index: number) => resolve(index),
          onClosed: () => {
            stopHolding()
            stopWatching()
            resolve('cancelled')
            app.unmount()
          },
        }),
    })
    app.mount(host)
    show.value = true
  })
}
