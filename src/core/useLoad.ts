import { getCurrentScope, shallowReactive, watch } from 'vue'
import { answerMessage } from './answer'
import { session } from './session'

/** A line may swallow an answer without a word: after that the user may ask again. One that comes later still counts. */
export const LOAD_PATIENCE_MS = 20_000
/** For files, and for what the AI has yet to make. */
export const LONG_LOAD_MS = 120_000

/** What has failed may have lacked a session: it is asked for `again` whenever one begins, as long as the calling component is there. */
export function retryWhenSignedIn(hasFailed: () => boolean, again: () => unknown): void {
  // What belongs to no component may belong to somebody else by then.
  if (!getCurrentScope()) return
  watch(
    () => session.token,
    token => token && hasFailed() && void again(),
  )
}

interface LoadOptions {
  /** What is asked for, where that changes, such as a searched word; an answer goes with its question. */
  question?: () => unknown
  patienceMs?: number
}

/**
 * Something that is fetched again and again. What came last stays meanwhile, also when the next fetch fails, and only the newest
 * fetch counts.
 */
export function useLoad<T, Args extends unknown[]>(
  fetch: (...args: Args) => Promise<T>,
  { question, patienceMs = LOAD_PATIENCE_MS }: LoadOptions = {},
) {
  let newest = 0
  let again = () => {}
  let isUnderWay = false
  let asked: unknown
  const load = shallowReactive({
    data: undefined as T | undefined,
    loading: false,
    failed: false,
    /** What the server says about the failure; may be empty. */
    reason: '',
    async run(...args: Args) {
      const asks = question?.()
      // Whoever asks again because no answer has come takes the first that does.
      const isSame = isUnderWay && !load.loading && !args.length && asks === asked
      const run = isSame ? newest : ++newest
      again = () => void load.run(...args)
      if (asks !== asked) Object.assign(load, { data: undefined, failed: false })
      asked = asks
      load.loading = true
      isUnderWay = true
      const giveUp = () => run === newest && Object.assign(load, { failed: true, reason: '', loading: false })
      const patience = setTimeout(giveUp, patienceMs)
      const [data, failed, reason] = await fetch(...args).then(
        data => [data, false, ''] as const,
        error => [load.data, true, error instanceof Error ? '' : answerMessage(error)] as const,
      )
      clearTimeout(patience)
      if (run !== newest) return
      if (!failed) newest++
      isUnderWay = false
      Object.assign(load, { data, failed, reason, loading: false })
    },
    /** To be told of a change to what stands here: an answer that is on its way doesn't know of it, and is asked for anew. */
    changed(): void {
      if (!isUnderWay) return
      isUnderWay = false
      again()
    },
  })
  retryWhenSignedIn(
    () => load.failed,
    () => again(),
  )
  return load
}
