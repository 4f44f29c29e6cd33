/** In pixels from the top left corner of the app. */
export interface Place {
  x: number
  y: number
}

const HOLD_MS = 500
const DRIFT_PX = 14

/** Only one finger counts. */
let start: Place | undefined
let timer: ReturnType<typeof setTimeout> | undefined
let wasHeld = false

const letGo = () => clearTimeout(timer)

/**
 * Calls back when a finger rests on an element: `v-bind="onLongPress(openMenu)"`. The tap that such a press ends in does not
 * reach the element. Texts also need `select-none`, else the phone selects them.
 */
export const onLongPress = (run: (place: Place) => void) => ({
  onPointerdown({ clientX: x, clientY: y }: PointerEvent) {
    letGo()
    start = { x, y }
    wasHeld = false
    timer = setTimeout(() => {
      wasHeld = true
      const { left, top } = document.body.getBoundingClientRect()
      run({ x: x - left, y: y - top })
    }, HOLD_MS)
  },
  onPointermove({ clientX, clientY }: PointerEvent) {
    if (start && Math.hypot(clientX - start.x, clientY - start.y) > DRIFT_PX) letGo()
  },
  onPointerup: letGo,
  /** The finger scrolls. */
  onPointercancel: letGo,
  onContextmenu: (event: Event) => event.preventDefault(),
  onClickCapture(event: Event) {
    if (wasHeld) event.stopPropagation()
    wasHeld = false
  },
})
