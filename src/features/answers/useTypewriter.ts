import { onScopeDispose, shallowRef, watch, type ShallowRef } from 'vue'

interface GrowingText {
  content: string
  /** More is coming. */
  streaming: boolean
  /** Letter by letter; else all that is there with each frame. */
  typewriter: boolean
  /** The owner waits for the last letter. */
  finishRequested: boolean
}

/** The quickest that single letters follow each other, in milliseconds. */
const LETTER_TIME = 12
/** The further the typing is behind, the faster it gets: it keeps about this far behind a fast answer. */
const DELAY = 1000
/** Once nothing more comes, because the answer is whole or was stopped, nobody waits for the rest. */
const LAST_DELAY = 150

/** The part of a growing text that is to be seen by now. */
export function useTypewriter(text: Readonly<GrowingText>, onCaughtUp: () => void): Readonly<ShallowRef<string>> {
  const shown = shallowRef('')
  let isTyping = false
  let isTold = false
  let frame = 0
  let lastDraw = 0

  const next = () => (frame = requestAnimationFrame(draw))

  function tellWhenCaughtUp() {
    if (!text.finishRequested || isTold || shown.value !== text.content) return
    isTold = true
    onCaughtUp()
  }

  function draw(now: number) {
    const passed = now - (lastDraw || now - 1000 / 60)
    if (isTyping && passed < LETTER_TIME) return next()
    const { content } = text
    const from = shown.value.length
    const delay = text.streaming ? DELAY : LAST_DELAY
    const letters = Math.max(1, Math.round(((content.length - from) * passed) / delay))
    // A text that was replaced, not continued, shows at once.
    const typed = isTyping && content.startsWith(shown.value) ? content.slice(0, from + letters) : content
    shown.value = /[\uD800-\uDBFF]$/.test(typed) ? content.slice(0, typed.length + 1) : typed
    frame = lastDraw = 0
    if (shown.value === content) return tellWhenCaughtUp()
    lastDraw = now
    next()
  }

  watch(
    () => text.content,
    content => {
      isTold = false
      isTyping = !!content && text.typewriter && (text.streaming || isTyping)
      if (isTyping || (content && shown.value && text.streaming)) {
        if (!frame) next()
        return
      }
      cancelAnimationFrame(frame)
      frame = lastDraw = 0
      shown.value = content
      tellWhenCaughtUp()
    },
    { immediate: true },
  )
  watch(
    () => text.finishRequested,
    isAsked => {
      if (!isAsked) isTold = false
      tellWhenCaughtUp()
    },
  )
  onScopeDispose(() => cancelAnimationFrame(frame))
  return shown
}
