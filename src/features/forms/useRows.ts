import { ref, watch, type Ref } from 'vue'

export interface Row<T> {
  /** Only for the screen: rows that were loaded again are the same, as far as JSON tells. */
  readonly id: symbol
  value: T
}

export const newRow = <T>(value: T): Row<T> => ({ id: Symbol(), value })

/**
 * The entries of a list that a control changes, each known by an id while others come and go. `publish` takes the next list over
 * and tells the parent.
 */
export function useRows<T>(list: Ref<readonly T[]>) {
  const rows = ref([]) as Ref<Row<T>[]>
  const values = () => rows.value.map(({ value }) => value)
  watch(
    list,
    entries => {
      if (JSON.stringify(entries) === JSON.stringify(values())) return
      const known = [...rows.value]
      rows.value = entries.map(value => {
        const place = known.findIndex(row => row.value === value)
        return place < 0 ? newRow(value) : known.splice(place, 1)[0]!
      })
    },
    { immediate: true },
  )
  return {
    rows,
    publish(next = rows.value) {
      rows.value = next
      list.value = values()
    },
  }
}
