import { reactive } from 'vue'
import { changesIn } from '@/core/leaving'

/** What the user changes of a record. All that they have not touched follows the server. */
export function useDraft<Values extends object>(initial: Values) {
  const values = reactive(initial) as Values
  const changes = changesIn(values)
  return {
    ...changes,
    values,
    follow(next: Values) {
      const own = changes.changed()
      Object.assign(values, next)
      changes.keep()
      Object.assign(values, own)
    },
  }
}
