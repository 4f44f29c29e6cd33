import { pause, within } from '@/platform/pause'
import { isAnswered } from './answer'
import { forThisAccount, session } from './session'

/** Nobody waits longer for an earlier change, and no server is at work on one longer once its line has broken. */
const PATIENCE_MS = 10_000

interface Change {
  answer: Promise<unknown>
  /** Resolves when neither this change nor one before it can reach the record any more. */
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
  let mayComeLate = !!earlier
  void earlier?.isOver.then(() => (mayComeLate = false))

  async function begin() {
    if (earlier) await within(PATIENCE_MS, earlier.answer).catch(() => undefined)
    checkAccount()
    return send()
  }
  const answer = begin()
  const wasOvertaken = answer.then(
    () => mayComeLate,
    failure => (isAnswered(failure) ? false : pause(PATIENCE_MS).then(() => false)),
  )
  const change = { answer, isOver: Promise.all([wasOvertaken, earlier?.isOver]) }
  underWay.set(key, change)

  async function end() {
    const [isOvertaken] = await change.isOver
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
