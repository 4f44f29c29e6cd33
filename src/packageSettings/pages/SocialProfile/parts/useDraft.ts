import { reactive } from 'vue'

/** What the user changes of a record. It follows the server for as long as they have not touched it. */
export function useDraft<Values extends object>(initial: Values) {
  const values = reactive(initial) as Values
  let known = JSON.stringify(values)
  const isChanged = () => JSON.stringify(values) !== known

  return {
    values,
    follow(next: Values) {
      if (isChanged()) return
      Object.assign(values, next)
      known = JSON.stringify(values)
    },
    /** The server has it all now. */
    keep: () => void (known = JSON.stringify(values)),
  }
}
