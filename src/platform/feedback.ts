import {
  ActionSheet,
  allowMultipleToast,
  closeDialog,
  showDialog,
  showToast as showVantToast,
  type ToastWrapperInstance,
} from 'vant'
import { createApp, h, ref } from 'vue'
import { addBackHandler } from './pages'

// Toasts and overlays live side by side, so that a toast never takes a running overlay away.
allowMultipleToast()

export interface ToastOptions {
  text: string
  kind?: 'none' | 'success' | 'error' | 'info'
  position?: 'top' | 'middle' | 'bottom'
  /** In milliseconds. */
  duration?: number
}

const TOAST_ICONS = { none: undefined, success: 'success', error: 'fail', info: 'info-o' }

let toast: ToastWrapperInstance | undefined
let drops: (text: string) => boolean = () => false

/** Every toast is first shown to this filter; true drops it. */
export function setToastFilter(filter: (text: string) => boolean): void {
  drops = filter
}

/** A short word to the user; it replaces the one before it. An empty text only hides that one. */
export function showToast(options: string | ToastOptions): void {
  const { text, kind = 'none', position, duration = 2000 } = typeof options === 'string' ? { text: options } : options
  if (drops(text)) return
  toast?.close()
  toast = text
    ? showVantToast({
        message: text,
        icon: TOAST_ICONS[kind],
        position,
        duration,
        wordBreak: 'break-word',
        // Whatever it covers can be pressed.
        className: 'pointer-events-none',
      })
    : undefined
}

/** Covers the screen while something runs that must not be disturbed; call the answer to end it. */
export function showOverlay(text = ''): () => void {
  const overlay = showVantToast({ type: 'loading', message: text, forbidClick: true, duration: 0 })
  return () => overlay.close()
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
 * A back press says no, where the user may. Undefined: the next dialog has taken the place of this one before it was
 * answered.
 */
export function confirm(options: ConfirmOptions): Promise<boolean | undefined> {
  const { title, text, confirmText, cancelText, danger, mustAnswer } = options
  endDialog()
  return new Promise(resolve => {
    const end = (accepted?: boolean) => {
      stopHolding()
      resolve(accepted)
    }
    const stopHolding = addBackHandler(() => {
      if (cancelText === false || mustAnswer) return true
      closeDialog()
      end(false)
      return true
    })
    endDialog = end
    showDialog({
      title,
      message: text,
      showCancelButton: cancelText !== false,
      cancelButtonText: cancelText || undefined,
      confirmButtonText: confirmText,
      confirmButtonColor: danger ? 'var(--color-danger)' : 'var(--color-brand)',
      closeOnPopstate: false,
    }).then(
      () => end(true),
      () => end(false),
    )
  })
}

/** A list of actions from below; answers the index of the chosen one. A back press chooses none. */
export function chooseAction(
  actions: string[],
  { title, cancelText }: { title?: string; cancelText?: string } = {},
): Promise<number | 'cancelled'> {
  return new Promise(resolve => {
    const show = ref(false)
    const host = document.createElement('div')
    const stopHolding = addBackHandler(() => {
      show.value = false
      return true
    })
    const app = createApp({
      render: () =>
        h(ActionSheet, {
          show: show.value,
          'onUpdate:show': (value: boolean) => (show.value = value),
          title,
          cancelText,
          actions: actions.map(name => ({ name })),
          closeOnClickAction: true,
          teleport: 'body',
          onSelect: (_action, index: number) => resolve(index),
          onClosed: () => {
            stopHolding()
            resolve('cancelled')
            app.unmount()
          },
        }),
    })
    app.mount(host)
    show.value = true
  })
}
