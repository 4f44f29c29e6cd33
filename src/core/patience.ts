import { getCurrentScope, watch } from 'vue'
import { answerMessage } from './answer'
import { session } from './session'

/** A line may swallow an answer without a word: after that the user may ask again. One that comes later still counts. */
export const LOAD_PATIENCE_MS = 20_000
/** For files, and for what the AI has yet to make. */
export const LONG_LOAD_MS = 120_000

/** How it stands with what a page has asked for. */
export interface Standing {
  loading: boolean
  failed: boolean
  /** What the server says about the failure; may be empty. */
  reason: string
}

/** Asks for what a page shows, as often as need be, and keeps `standing` up to date. Only the newest question is heard. */
export function usePatience(standing: Standing, patienceMs = LOAD_PATIENCE_MS) {
  let newest = 0
  let isOut = false
  let running = Promise.resolve()
  let repeat = () => running

  async function send<T>(fetch: () => Promise<T>, take: (answer: T) => unknown, question: number): Promise<void> {
    const isHeard = () => question === newest
    const fail = (reason = '') => isHeard() && Object.assign(standing, { loading: false, failed: true, reason })
    standing.loading = isOut = true
    const patience = setTimeout(fail, patienceMs)
    let answer: T
    try {
      answer = await fetch()
    } catch (error) {
      if (isHeard()) isOut = false
      return void fail(error instanceof Error ? '' : answerMessage(error))
    } finally {
      clearTimeout(patience)
    }
    if (!isHeard()) return
    newest++
    isOut = false
    Object.assign(standing, { loading: false, failed: false, reason: '' })
    await take(answer)
  }

  /** Whoever asks the `same` again, because no answer has come, takes the first that does. */
  function ask<T>(fetch: () => Promise<T>, take: (answer: T) => unknown, { same = false } = {}): Promise<void> {
    const isLate = isOut && !standing.loading
    repeat = () => ask(fetch, take, { same: true })
    return (running = send(fetch, take, same && isLate ? newest : ++newest))
  }

  /** The last question once more, unless its answer is on its way. */
  const again = (): Promise<void> => (standing.loading ? running : repeat())

  /** To be told of a change to what was asked for: an answer that is on its way doesn't know of it, and is asked for anew. */
  function changed(): void {
    if (!isOut) return
    isOut = false
    void repeat()
  }

  // What has failed may have lacked a session. What belongs to no component may belong to somebody else by then.
  if (getCurrentScope())
    watch(
      () => session.token,
      token => token && standing.failed && void again(),
    )
  return { ask, again, changed }
}
