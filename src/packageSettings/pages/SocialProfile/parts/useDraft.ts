import { reactive } from 'vue'
import { changesIn } from '@/core/leaving'

/** What the user changes of a record. It follows the server for as long as they have not touched it. */
export function useDraft<Values extends object>(initial: Values) {
  const values = reactive(initial) as Values
  const changes = changesIn(values)
  return {
    ...changes,
    values,
    follow(next: Values) {
      if (changes.isChanged()) return
      Object.assign(values, next)
      changes.keep()
    },
  }
}
