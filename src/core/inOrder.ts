import { pause } from '@/platform/pause'
import { isAnswered } from './answer'
import { forThisAccount } from './asker'
import { session } from './session'

/** Nobody waits longer for the change before theirs: where both are out at once, they are put right later. */
const TURN_MS = 3_000
/** For so long the server may still get a change whose line has broken. */
const STRAY_MS = 10_000

type Said = object | undefined

interface Order {
  /** What it changes of the record, where several buttons and forms change different things: of each, the newest change has to stand. */
  part?: string
  /** Looks whether the change still stands, and mends it; `others` is what else has been sent. Without it, it is sent once more. */
  putRight?: (others: readonly Said[]) => Promise<unknown>
  /** What it sends. Two changes that send the same do no harm to each other. */
  says?: Said
}

/** The changes of one record, until none of them can reach it any more. */
interface Line {
  open: number
  /** Resolves when the next may go out. */
  turn?: Promise<void>
  /** What has gone out, and what of that may yet arrive. */
  said: Said[]
  out: { says: Said }[]
  /** Several were out at once: any of them may have come over any other. */
  isMixed?: true
  /** For each part of the record, what puts its newest change right. */
  newest: Map<string, () => Promise<unknown>>
}

const lines = new Map<string, Line>()

/**
 * Sends the account's changes of one record, such as "item/5", one after the other, so that the newest wins. An earlier one that the
 * user has given up, or whose line has broken, may still reach the server after it: then the newest is put right.
 */
export async function inOrder<T>(
  record: string,
  send: () => Promise<T>,
  { part = '', putRight = send, says }: Order = {},
): Promise<T> {
  const checkAccount = forThisAccount()
  const key = `${session.accountId}/${record}`
  const line: Line = lines.get(key) ?? { open: 0, said: [], out: [], newest: new Map() }
  lines.set(key, line)
  line.open++
  const ownTurn = line.turn
  let giveWay = () => {}
  line.turn = new Promise(resolve => (giveWay = resolve))

  const change = { says }
  /** From now on it cannot reach the server. */
  function end() {
    line.out = line.out.filter(other => other !== change)
    if (--line.open) return
    lines.delete(key)
    if (!line.isMixed) return
    // The user has long gone on.
    for (const [part, putRight] of line.newest) inOrder(record, putRight, { part }).catch(() => undefined)
  }

  const isOther = (said: Said) => !says || JSON.stringify(said) !== JSON.stringify(says)
  const putOwnRight = async () => (checkAccount(), putRight(line.said.filter(isOther)))
  let before: (() => Promise<unknown>) | undefined
  try {
    if (ownTurn) await ownTurn
    checkAccount()
    if (line.out.some(other => isOther(other.says))) line.isMixed = true
    line.out.push(change)
    line.said.push(says)
    before = line.newest.get(part)
    line.newest.delete(part)
    line.newest.set(part, putOwnRight)
    void pause(TURN_MS).then(giveWay)
    const answer = await send()
    end()
    return answer
  } catch (failure) {
    const isRefused = isAnswered(failure)
    if (line.newest.get(part) === putOwnRight) {
      if (isRefused && before) line.newest.set(part, before)
      else line.newest.delete(part)
    }
    if (isRefused) end()
    else void pause(STRAY_MS).then(end)
    throw failure
  } finally {
    giveWay()
  }
}
