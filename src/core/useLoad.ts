import { shallowReactive } from 'vue'

/** Something that is fetched again and again. What came last stays meanwhile, and only the newest fetch counts. */
export function useLoad<T, Args extends unknown[]>(fetch: (...args: Args) => Promise<T>) {
  let newest = 0
  const load = shallowReactive({
    data: undefined as T | undefined,
    loading: false,
    failed: false,
    async run(...args: Args) {
      const run = ++newest
      load.loading = true
      const [data, failed] = await fetch(...args).then(
        data => [data, false] as const,
        () => [load.data, true] as const,
      )
      if (run === newest) Object.assign(load, { data, failed, loading: false })
    },
  })
  return load
}
