import { shallowReactive } from 'vue'
import { answerMessage } from './answer'

/**
 * Something that is fetched again and again. What came last stays meanwhile, also when the next fetch fails, and only the newest
 * fetch counts. `question`: what is asked for, where that changes, such as a searched word; an answer goes with its question.
 */
export function useLoad<T, Args extends unknown[]>(fetch: (...args: Args) => Promise<T>, question?: () => unknown) {
  let newest = 0
  let again = () => {}
  let asked: unknown
  const load = shallowReactive({
    data: undefined as T | undefined,
    loading: false,
    failed: false,
    /** What the server says about the failure; may be empty. */
    reason: '',
    async run(...args: Args) {
      const run = ++newest
      again = () => void load.run(...args)
      const asks = question?.()
      if (asks !== asked) Object.assign(load, { data: undefined, failed: false })
      asked = asks
      load.loading = true
      const [data, failed, reason] = await fetch(...args).then(
        data => [data, false, ''] as const,
        error => [load.data, true, error instanceof Error ? '' : answerMessage(error)] as const,
      )
      if (run === newest) Object.assign(load, { data, failed, reason, loading: false })
    },
    /** To be told of a change to what stands here: an answer that is on its way doesn't know of it, and is asked for anew. */
    changed(): void {
      if (load.loading) again()
    },
  })
  return load
}
