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

/** Something sent of whose end the user has not heard. */
interface Try<Sent, Made> {
  sent: Sent
  text: string
  since: number
  answer: Promise<Made>
  /** What stands on the server in any case: the try was to change it. */
  changed?: Made
}

/** What has become of a try. */
interface Outcome<Made> {
  made: Made
  /** What it holds; absent where it may still be something older. */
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
  let open: Try<Sent, Made>[] = []
  const close = (one: Try<Sent, Made>) => void (open = open.filter(other => other !== one))

  async function outcomeOf({ sent, text, since, answer, changed }: Try<Sent, Made>): Promise<Outcome<Made> | undefined> {
    try {
      return { made: await within(PATIENCE_MS, answer), text }
    } catch (failure) {
      if (changed !== undefined) return { made: changed }
      if (isAnswered(failure)) return undefined
      const found = await (find ? find(sent, since) : confirmAgain())
      return found === undefined ? undefined : { made: found, text }
    }
  }

  return async (sent: Sent, stopped?: AbortSignal): Promise<Made> => {
    const checkAccount = forThisAccount()
    const text = JSON.stringify(sent)
    const earlier = open.find(one => one.text === text) ?? (rule || !find ? open.at(-1) : undefined)
    let changed: Made | undefined
    if (earlier) {
      const outcome = await outcomeOf(earlier)
      if (outcome?.text === text) {
        if (!stopped?.aborted) close(earlier)
        return outcome.made
      }
      if (outcome && change) {
        changed = outcome.made ?? (await find?.(earlier.sent, earlier.since))
        if (changed === undefined) throw new Error()
      } else if (outcome) await confirmAgain()
      checkAccount()
      // The user may have pressed again since.
      stopped?.throwIfAborted()
      close(earlier)
    }

    const since = Date.now()
    const couldLeave = isOnline()
    const answer = changed === undefined ? create(sent) : change!(changed!, sent)
    const current = { sent, text, since, answer, changed }
    open.push(current)
    try {
      const made = await answer
      if (!stopped?.aborted) close(current)
      return made
    } catch (failure) {
      // Without a network nothing has left the phone.
      if (changed === undefined && (isAnswered(failure) || !(couldLeave || isOnline()))) close(current)
      throw failure
    }
  }
}
