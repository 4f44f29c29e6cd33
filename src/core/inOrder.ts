import { pause } from '@/platform/pause'
import { isAnswered } from './answer'
import { forThisAccount, session } from './session'

/** Nobody waits for a change that has been out for longer. Where its line has broken, no server is at work on it longer than that. */
const PATIENCE_MS = 10_000

interface Change {
  /** Resolves when the next one may go out. */
  givesWay: Promise<unknown>
  /** Whether this change, or one before it, can still reach the record. */
  mayArrive: () => boolean
  /** Resolves when none of them can. */
  isOver: Promise<unknown>
}

/** The newest change of each thing of each account, until it is over. */
const underWay = new Map<string, Change>()

/**
 * Sends the account's changes of one thing one after the other, so that the newest wins. An earlier one that the user has given up, or
 * whose line has broken, may still reach the server after it: then `putRight` follows, as a change in the same order. Without it, the
 * newest is sent once more.
 */
export function inOrder<T>(thing: string, send: () => Promise<T>, putRight: () => Promise<unknown> = send): Promise<T> {
  const checkAccount = forThisAccount()
  const key = `${session.accountId}/${thing}`
  const earlier = underWay.get(key)
  let isOvertaken = false
  let isSettled = false

  let goesOut = () => {}
  const isLate = new Promise<void>(resolve => (goesOut = resolve)).then(() => pause(PATIENCE_MS))
  async function begin() {
    if (earlier) await earlier.givesWay
    checkAccount()
    isOvertaken = !!earlier?.mayArrive()
    goesOut()
    return send()
  }
  const answer = begin()
  const settling = answer.then(
    () => void (isSettled = true),
    async failure => {
      isOvertaken = false
      if (!isAnswered(failure)) await pause(PATIENCE_MS)
      isSettled = true
    },
  )
  const change: Change = {
    givesWay: Promise.race([isLate, answer.catch(() => undefined)]),
    mayArrive: () => !isSettled || !!earlier?.mayArrive(),
    isOver: Promise.all([settling, earlier?.isOver]),
  }
  underWay.set(key, change)

  async function end() {
    await change.isOver
    if (underWay.get(key) !== change) return
    underWay.delete(key)
    if (!isOvertaken) return
    checkAccount()
    // Nothing older can come over this one.
    const correct = () => putRight()
    await inOrder(thing, correct, async () => undefined)
  }
  // The user has long gone on.
  void end().catch(() => undefined)
  return answer
}
