import { shallowReactive } from 'vue'
import { usePatience } from './patience'

interface LoadOptions {
  /** What is asked for, where that changes, such as a searched word; an answer goes with its question. */
  question?: () => unknown
  patienceMs?: number
}

/** Something that is fetched again and again. What came last stays meanwhile, also when the next fetch fails. */
export function useLoad<T, Args extends unknown[]>(
  fetch: (...args: Args) => Promise<T>,
  { question, patienceMs }: LoadOptions = {},
) {
  let asked: unknown
  const load = shallowReactive({
    data: undefined as T | undefined,
    loading: false,
    failed: false,
    reason: '',
    run(...args: Args): Promise<void> {
      const asks = question?.()
      const same = asks === asked && !args.length
      if (asks !== asked) Object.assign(load, { data: undefined, failed: false })
      asked = asks
      return patience.ask(
        () => fetch(...args),
        data => (load.data = data),
        { same },
      )
    },
    changed: (): void => patience.changed(),
  })
  const patience = usePatience(load, patienceMs)
  return load
}
