import { confirm } from '@/platform/feedback'
import { within } from '@/platform/pause'
import { isAnswered } from './answer'

interface Rules<Sent, Made> {
  create: (sent: Sent) => Promise<Made>
  /** Looks for what the server has made of it; `since` is when it was sent, in milliseconds. The user decides where nobody can look. */
  find?: (sent: Sent, since: number) => Promise<Made | undefined>
  /** Makes of what stands there what the user wants by now. Without this, that is created beside it. */
  change?: (made: Made, wanted: Sent) => Promise<Made>
}

const PATIENCE_MS = 10_000

async function askUser(): Promise<undefined> {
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
    if (!known && found.length) return askUser()
    return found.find(row => !known?.some(({ id }) => id === row.id))
  }
}

/**
 * Creates something that must not stand on the server twice. When the answer to a try was lost, or came when the user no longer
 * waited for it, the next try first looks whether the thing is there. `stopped` comes from `whileSending`.
 */
export function createOnce<Sent extends object, Made>({ create, find = askUser, change }: Rules<Sent, Made>) {
  /** The last try whose end the user has not heard of. */
  let open: { sent: Sent; text: string; since: number; answer: Promise<Made> } | undefined

  async function outcomeOf({ sent, since, answer }: NonNullable<typeof open>): Promise<{ made: Made } | undefined> {
    try {
      return { made: await within(PATIENCE_MS, answer) }
    } catch {
      const made = await find(sent, since)
      return made === undefined ? undefined : { made }
    }
  }

  return async (sent: Sent, stopped?: AbortSignal): Promise<Made> => {
    const text = JSON.stringify(sent)
    const isSame = open?.text === text
    const earlier = open && (isSame || change) ? await outcomeOf(open) : undefined
    const since = Date.now()
    const answer = !earlier ? create(sent) : isSame ? Promise.resolve(earlier.made) : change!(earlier.made, sent)
    if (!earlier) open = { sent, text, since, answer }
    try {
      const made = await answer
      if (!stopped?.aborted) open = undefined
      return made
    } catch (failure) {
      if (!earlier && isAnswered(failure)) open = undefined
      throw failure
    }
  }
}
