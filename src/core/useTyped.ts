import { computed, watch } from 'vue'
import { useLoad } from './useLoad'

/** How long no key is pressed before a text counts as typed, in milliseconds. */
const PAUSE = 300

/** Finds something for a text once the user pauses typing it; `run` does so at once. An empty text finds nothing. */
export function useTyped<T>(text: () => string, find: (text: string) => Promise<T>) {
  const typed = computed(() => text().trim())
  let asked = ''
  const load = useLoad(
    async () => {
      asked = typed.value
      return asked ? find(asked) : undefined
    },
    { question: () => typed.value },
  )
  watch(typed, (wanted, _, onCleanup) => {
    const timer = setTimeout(() => wanted !== asked && load.run(), wanted ? PAUSE : 0)
    onCleanup(() => clearTimeout(timer))
  })
  return load
}
