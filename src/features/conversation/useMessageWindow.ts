import { computed, nextTick, ref, type Ref } from 'vue'
import type { Message } from './types'

/** How many messages are drawn at first; one more comes with each frame as long as they are needed. */
const FIRST = 6
/** In screens, above and below: messages stand ready this far ahead, and go when they are farther away than that. */
const NEAR = 2
const FAR = 4

const countWhile = <T>(list: readonly T[], holds: (entry: T, i: number) => boolean): number => {
  const end = list.findIndex((entry, i) => !holds(entry, i))
  return end < 0 ? list.length : end
}

/** Something is uploaded in it. That would end if the message was no longer drawn. */
const isBusy = (message: Element) => !!message.querySelector('[aria-busy=true]')

/**
 * Draws only the messages around the screen, however long the conversation is. What the user reads stays in its place while
 * others come and go. `list` holds an element for each drawn message.
 */
export function useMessageWindow(
  messages: () => readonly Message[],
  scroller: Readonly<Ref<HTMLElement | null>>,
  list: Readonly<Ref<HTMLElement | null>>,
) {
  const start = ref(Math.max(0, messages().length - FIRST))
  /** Infinite while the newest message is drawn, so that those to come are drawn too. */
  const end = ref(Infinity)
  const drawn = computed(() => messages().slice(start.value, end.value))
  let isMoving = false

  /** Draws `from` up to `to`; the anchor keeps its place on the screen. */
  async function move(from: number, to: number, anchor: Element) {
    const { top } = anchor.getBoundingClientRect()
    start.value = Math.max(0, from)
    end.value = to < messages().length ? to : Infinity
    await nextTick()
    scroller.value!.scrollTop += anchor.getBoundingClientRect().top - top
  }

  /** Call it whenever something has moved. */
  async function fill() {
    if (isMoving || !scroller.value || !list.value) return
    const { top, bottom, height } = scroller.value.getBoundingClientRect()
    const elements = [...list.value.children]
    if (!elements.length) return showEnd()
    const boxes = elements.map(element => element.getBoundingClientRect())
    const [near, far] = [height * NEAR, height * FAR]
    const last = Math.min(end.value, messages().length)

    const needsOlder = start.value > 0 && boxes[0]!.top > top - near
    const needsNewer = last < messages().length && boxes.at(-1)!.bottom < bottom + near
    if (!needsOlder && !needsNewer) return
    const isAbove = (box: DOMRect, i: number) => box.bottom < top - far && !isBusy(elements[i]!)
    const isBelow = (box: DOMRect, i: number) => box.top > bottom + far && !isBusy(elements.at(-1 - i)!)
    const from = needsOlder ? start.value - 1 : start.value + countWhile(boxes, isAbove)
    const to = needsNewer ? last + 1 : last - countWhile(boxes.toReversed(), isBelow)
    isMoving = true
    await move(from, to, elements[boxes.findIndex(box => box.bottom > top)] ?? elements.at(-1)!)
    isMoving = false
    requestAnimationFrame(fill)
  }

  function showEnd() {
    if (end.value === Infinity && start.value < messages().length) return
    start.value = Math.max(0, messages().length - FIRST)
    end.value = Infinity
  }

  /** Puts a message at the top of the screen. */
  async function showMessage(index: number) {
    start.value = Math.max(0, index - 1)
    end.value = index + FIRST < messages().length ? index + FIRST : Infinity
    await nextTick()
    list.value?.children[index - start.value]?.scrollIntoView()
  }

  return { drawn, fill, showEnd, showMessage }
}
