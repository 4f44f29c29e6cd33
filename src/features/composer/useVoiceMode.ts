import { reactive, type Ref } from 'vue'
import { vibrate } from '@/platform/device'
import { showToast } from '@/platform/feedback'
import type { StreamingAsr } from './useStreamingAsr'

/** Speaking in place of writing. What is understood stands in `text`, as if it had been written. */
export function useVoiceMode(text: Ref<string>, speech: () => StreamingAsr) {
  /** What stood there before the user spoke. */
  let draft = ''

  const mode = reactive({
    isOn: false,
    toggle() {
      speech().clearASR()
      mode.isOn = !mode.isOn
    },
    start() {
      draft = text.value
      text.value = ''
      vibrate()
      speech().startASR()
    },
    restore() {
      text.value = draft
    },
    drop(why: string) {
      speech().clearASR()
      mode.restore()
      showToast(why)
    },
    /** True when there is a text to send. */
    async finish(): Promise<boolean> {
      if (await speech().stopASR()) return true
      // What was heard before it broke off can be read, and sent by hand.
      if (text.value) mode.isOn = false
      else mode.restore()
      return false
    },
  })
  return mode
}
