import { shallowReactive } from 'vue'
import { answerMessage } from './answer'

/** Something that is fetched again and again. What came last stays meanwhile, and only the newest fetch counts. */
export function useLoad<T, Args extends unknown[]>(fetch: (...args: Args) => Promise<T>) {
  let newest = 0
  const load = shallowReactive({
    data: undefined as T | undefined,
    loading: false,
    failed: false,
    /** What the server says about the failure; may be empty. */
    reason: '',
    async run(...args: Args) {
      const run = ++newest
      load.loading = true
      const [data, failed, reason] = await fetch(...args).then(
        data => [data, false, ''] as const,
        error => [load.data, true, error instanceof Error ? '' : answerMessage(error)] as const,
      )
      if (run === newest) Object.assign(load, { data, failed, reason, loading: false })
    },
  })
  return load
}
