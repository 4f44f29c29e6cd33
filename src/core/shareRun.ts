const runs = new Map<string, Promise<unknown>>()

/**
 * One run for each key at a time: whoever comes meanwhile gets its answer, though it may have begun before what they know. With
 * `once` a run that has succeeded is never repeated.
 */
export function shareRun<T>(key: string, run: () => Promise<T>, { once = false } = {}): Promise<T> {
  const known = runs.get(key) as Promise<T> | undefined
  if (known) return known
  const started = run()
  const forget = () => runs.delete(key)
  runs.set(key, started)
  started.then(() => once || forget(), forget)
  return started
}
