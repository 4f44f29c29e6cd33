import { pause } from '@/platform/pause'
import { isAnswered } from './answer'
import { forThisAccount } from './asker'
import { session } from './session'

/** Nobody waits for a change that has been out for longer. Where its line has broken, no server is at work on it longer than that. */
const PATIENCE_MS = 10_000

/** The changes of one thing, until none can reach it any more. */
interface Line {
  count: number
  /** Resolves when the next one may go out. */
  isFree?: Promise<void>
  /** What has gone out and may still arrive. */
  out: { says: unknown }[]
  /** Sends the last again, over which an older one may come. */
  putRight?: () => Promise<unknown>
}

const lines = new Map<string, Line>()

/**
 * Sends the account's changes of one thing one after the other, so that the newest wins. An earlier one that the user has given up, or
 * whose line has broken, may still reach the server after it: then `putRight` follows, as a change in the same order. Without it, the
 * newest is sent once more. `says`: what tells a change from one that comes to the same, and so does no harm.
 */
export async function inOrder<T>(
  thing: string,
  send: () => Promise<T>,
  putRight: () => Promise<unknown> = send,
  says: unknown = send,
): Promise<T> {
  const checkAccount = forThisAccount()
  const key = `${session.accountId}/${thing}`
  const line: Line = lines.get(key) ?? { count: 0, out: [] }
  lines.set(key, line)
  const { isFree } = line
  let giveWay = () => {}
  line.isFree = new Promise(resolve => (giveWay = resolve))
  line.count++

  const own = { says }
  function end() {
    line.out = line.out.filter(change => change !== own)
    if (--line.count) return
    lines.delete(key)
    // The user has long gone on.
    if (line.putRight) inOrder(thing, line.putRight).catch(() => undefined)
  }

  let before: Line['putRight']
  let correct: Line['putRight']
  try {
    if (isFree) await isFree
    checkAccount()
    const isOvertaken = line.out.some(change => change.says !== says)
    line.out.push(own)
    before = line.putRight
    line.putRight = correct = isOvertaken ? async () => (checkAccount(), putRight()) : undefined
    void pause(PATIENCE_MS).then(giveWay)
    const answer = await send()
    end()
    return answer
  } catch (failure) {
    const isRefused = isAnswered(failure)
    if (line.putRight === correct) line.putRight = isRefused ? before : undefined
    if (isRefused) end()
    else void pause(PATIENCE_MS).then(end)
    throw failure
  } finally {
    giveWay()
  }
}
