import { isOnline } from '@/platform/device'
import { confirm } from '@/platform/feedback'
import { within } from '@/platform/pause'
import { isAnswered } from './answer'
import { forThisAccount } from './asker'

interface Rules<Sent, Made> {
  /** Answers what was made, as far as the server tells it. */
  create: (sent: Sent) => Promise<Made>
  /** Looks for what the server has made of it; `since` is when it was sent, in milliseconds. The user decides where nobody can look. */
  find?: (sent: Sent, since: number) => Promise<Made | undefined>
  /**
   * Makes of what stands there what the user wants by now. "asks": nobody can change it, and the user says whether both are to stand
   * there. Without this, other words are another thing.
   */
  change?: 'asks' | ((made: NonNullable<Made>, wanted: Sent) => Promise<Made>)
}

/** Something that was sent, and of whose end the user has not heard. */
interface Try<Sent, Made> {
  sent: Sent
  /** The same as a text, which tells it from others. */
  text: string
  since: number
  answer: Promise<Made>
  /** It was to change this, which stands on the server in any case. */
  existing?: Made
}

/** What stands on the server after a try. */
interface Outcome<Made> {
  made: Made
  /** What it says; absent where it may still say something older. */
  text?: string
}

const PATIENCE_MS = 10_000

/** Rejects unless the user wants it twice. */
export async function confirmAgain(): Promise<undefined> {
  const text = '可能已经提交成功。仍要再次提交吗？'
  const isWanted = await confirm({ title: '上次的结果没有收到', text, confirmText: '再次提交', cancelText: '不提交' })
  if (!isWanted) throw { message: '没有再次提交' }
}

/** Helps `find` where a list tells what there is: answers what is in it now, and was not yet when this was called. */
export function newIn<Row extends { id: unknown }>(list: () => Promise<Row[]>) {
  const before = list().catch(() => undefined)
  return async (isMeant: (row: Row) => boolean): Promise<Row | undefined> => {
    const known = await before
    const found = (await list()).filter(isMeant)
    // Nobody knows whether that one is older.
    if (!known && found.length) return confirmAgain()
    return found.find(row => !known?.some(({ id }) => id === row.id))
  }
}

/**
 * Creates something that must not stand on the server twice. When the answer to a try was lost, or came when the user no longer
 * waited for it, the next try first looks whether the thing is there. Where nobody can look, or change it, the user is asked, also
 * when the words are others by now. `stopped` comes from `whileSending`.
 */
export function createOnce<Sent extends object, Made>({ create, find, change: rule }: Rules<Sent, Made>) {
  const change = typeof rule === 'function' ? rule : undefined
  /** The newest last. */
  let tries: Try<Sent, Made>[] = []

  /** The try that may have made what is wanted now. */
  function earlierTry(text: string): Try<Sent, Made> | undefined {
    // Other words are another thing, unless the rules say that they correct the first, or nobody can tell.
    const isCorrected = !!rule || !find
    return tries.find(one => one.text === text) ?? (isCorrected ? tries.at(-1) : undefined)
  }

  /** Undefined where the server has made nothing. */
  async function outcomeOf({ sent, text, since, answer, existing }: Try<Sent, Made>): Promise<Outcome<Made> | undefined> {
    try {
      return { made: await within(PATIENCE_MS, answer), text }
    } catch (failure) {
      if (existing !== undefined) return { made: existing }
      if (isAnswered(failure)) return undefined
      const found = await (find ? find(sent, since) : confirmAgain())
      return found === undefined ? undefined : { made: found, text }
    }
  }

  return async (sent: Sent, stopped?: AbortSignal): Promise<Made> => {
    const checkAccount = forThisAccount()
    const text = JSON.stringify(sent)
    const forget = (one: Try<Sent, Made>) => void (tries = tries.filter(other => other !== one))
    /** Whoever no longer waits hears nothing of the end, and may send it again. */
    const forgetHeard = (one: Try<Sent, Made>) => stopped?.aborted || forget(one)

    let existing: Made | undefined
    const earlier = earlierTry(text)
    if (earlier) {
      const outcome = await outcomeOf(earlier)
      if (outcome?.text === text) {
        forgetHeard(earlier)
        return outcome.made
      }
      if (outcome && change) {
        // Not every answer names what was made. Where it cannot be found, this has failed, in the caller's words.
        existing = outcome.made ?? (await find?.(earlier.sent, earlier.since))
        if (existing === undefined) throw new Error()
      } else if (outcome) await confirmAgain()
      checkAccount()
      // The user may have pressed again since.
      stopped?.throwIfAborted()
      forget(earlier)
    }

    const since = Date.now()
    const wasOnline = isOnline()
    const answer = existing === undefined ? create(sent) : change!(existing!, sent)
    const own = { sent, text, since, answer, existing }
    tries.push(own)
    try {
      const made = await answer
      forgetHeard(own)
      return made
    } catch (failure) {
      const hasLeft = wasOnline || isOnline()
      // What was refused, or has not left the phone, made nothing. What it was to change stands there all the same.
      if (existing === undefined && (isAnswered(failure) || !hasLeft)) forget(own)
      throw failure
    }
  }
}
