import { onScopeDispose, readonly, ref } from 'vue'
import { deviceInfo, isIosDevice } from './device'
import { shellPlugin, type DeviceInfo } from './native/shell'

interface KeyboardFamily {
  /** Found in the phone's system, maker and model. */
  phones: RegExp
  /** The window ends above the keyboard by itself, so that a height reported beside it must not count again. */
  shrinksWindow?: boolean
  /** The system also pushes the whole page up to show the field, which needs no help here. */
  pushesPage?: boolean
}

/** What phones do when their keyboard opens; the first that fits. */
const FAMILIES: KeyboardFamily[] = [
  { phones: /^ios/i, pushesPage: true },
  { phones: /^android.*(meizu|flyme|魅族)/i, shrinksWindow: true, pushesPage: true },
  { phones: /^android.*(xiaomi|redmi|poco|miui|hyper ?os|小米|红米)/i, shrinksWindow: true, pushesPage: true },
  { phones: /^/ },
]

export const keyboardFamily = ({ platform, deviceBrand, deviceModel, system, osName }: DeviceInfo): KeyboardFamily => {
  const phone = [platform, deviceBrand, deviceModel, system, osName].join(' ')
  return FAMILIES.find(({ phones }) => phones.test(phone))!
}

/** Heights in pixels. */
export interface KeyboardSigns {
  /** The window while nobody types. */
  whole: number
  /** The window now, and what of it can be seen. */
  window: number
  visible: number
  /** The keyboard as the phone tells it; some tell it late, some never. */
  reported: number
}

/** Less than this is a bar of the browser or of the phone. */
const LEAST_HEIGHT = 120

/** Whether the keyboard is open, and how much of the window it covers. */
export function readKeyboard(family: KeyboardFamily, { whole, window, visible, reported }: KeyboardSigns) {
  const lost = Math.max(0, whole - window)
  const covered = Math.max(window - visible, family.shrinksWindow ? 0 : reported - lost)
  return { isOpen: lost + covered > LEAST_HEIGHT, covered: covered > LEAST_HEIGHT ? Math.round(covered) : 0 }
}

const isOpen = ref(false)
export const isKeyboardOpen = readonly(isOpen)

/** Whether a key belongs to a word that is still being put together. iPhones say so by the number of its last key alone. */
export const isComposing = (event: KeyboardEvent): boolean => event.isComposing || event.keyCode === 229

export const isTyping = (): boolean => !!document.activeElement?.matches('input, textarea, iframe, [contenteditable]')

/** Tells whether the page may have scrolled by itself, to show the field that was just entered: no finger has moved since. */
export function useTypingScroll(): () => boolean {
  let isMoved = false
  const note = ({ type }: Event) => (isMoved = type !== 'focusin')
  const events = ['focusin', 'touchmove', 'wheel']
  for (const event of events) addEventListener(event, note, { passive: true })
  onScopeDispose(() => events.forEach(event => removeEventListener(event, note)))
  return () => isTyping() && !isMoved
}

let tap = Promise.resolve()

/** Resolves once the tap that is under way has met what it was for. What leaving a field changes on the page waits for it. */
export const afterTap = (): Promise<void> => tap

/** Ends the whole app, pages and popups alike, where the keyboard begins: the style sheet takes `--keyboard` off its height. */
export function useBottomInputKeyboard(): void {
  const family = keyboardFamily(deviceInfo())
  const viewport = visualViewport!
  // iPhones zoom into a field with small text and stay there; people can still zoom by hand.
  if (isIosDevice()) document.querySelector<HTMLMetaElement>('meta[name=viewport]')!.content += ', maximum-scale=1'
  let whole = innerHeight
  let reported = 0

  const update = () => {
    const visible = viewport.height * viewport.scale
    const keyboard = readKeyboard(family, { whole, window: innerHeight, visible, reported })
    isOpen.value = isTyping() && keyboard.isOpen
    document.documentElement.style.setProperty('--keyboard', `${isOpen.value ? keyboard.covered : 0}px`)
    if (isOpen.value && family.pushesPage) scrollTo(0, 0)
  }
  viewport.addEventListener('resize', () => {
    if (!isTyping()) whole = innerHeight
    update()
  })
  // A word that is still being put together is part of the text. v-model would leave it out until it is done. That is right only
  // where its letters would be searched for, and for van-field, which may cut what it hears: there, whoever presses something means
  // what they see. Whoever scrolls writes on.
  addEventListener(
    'compositionstart',
    event => (event.target as Element).closest('.van-field, [enterkeyhint=search]') || event.stopImmediatePropagation(),
    true,
  )
  addEventListener(
    'mousedown',
    ({ target }) => {
      const field = document.activeElement
      if (field !== target) field?.dispatchEvent(new Event('compositionend'))
      tap = new Promise(resolve => addEventListener('mouseup', () => setTimeout(resolve), { once: true, capture: true }))
    },
    true,
  )
  // From one field to the next the keyboard stays.
  for (const change of ['focusin', 'focusout']) addEventListener(change, () => setTimeout(update))
  shellPlugin('onKeyboardHeight')?.(height => {
    reported = height
    update()
  })
}
