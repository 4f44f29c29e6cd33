import { pause } from '@/platform/pause'
import { isAnswered } from './answer'
import { forThisAccount } from './asker'
import { session } from './session'

/** Nobody waits longer for the change before theirs: where both are out at once, they are put right later. */
const TURN_MS = 3_000
/** For so long the server may still get a change whose line has broken. */
const STRAY_MS = 10_000

interface Order {
  /** What it changes of the record, where several buttons and forms change different things: of each, the newest change has to stand. */
  part?: string
  /** Looks whether the change still stands, and mends it; `others` is what else was sent. Without it, it is sent once more. */
  putRight?: (others: readonly unknown[]) => Promise<unknown>
  /** What it sends, where that is known before. Two changes that send the same do no harm to each other. */
  says?: unknown
}

interface Change {
  says: unknown
  /** It may yet reach the server. */
  isOut: boolean
}

/** The changes of one record, until none of them can reach it any more. */
interface Line {
  open: number
  /** Resolves when the next may go out. */
  turn?: Promise<void>
  sent: Change[]
  /** Several were out at once: any of them may have come over any other. */
  isMixed?: true
  /** For each part of the record, what puts its newest change right. */
  newest: Map<string, () => Promise<unknown>>
}

const lines = new Map<string, Line>()

/**
 * Sends the account's changes of one record, such as "item/5", one after the other, so that the newest wins. An earlier one that the
 * user has given up, or whose line has broken, may still reach the server after it: then the newest is put right. `send` may `note` what
 * it sends, for those that have to put theirs right.
 */
export async function inOrder<T>(
  record: string,
  send: (note: (says: unknown) => void) => Promise<T>,
  { part = '', putRight, says }: Order = {},
): Promise<T> {
  const checkAccount = forThisAccount()
  const key = `${session.accountId}/${record}`
  const line: Line = lines.get(key) ?? { open: 0, sent: [], newest: new Map() }
  lines.set(key, line)
  line.open++
  const ownTurn = line.turn
  let giveWay = () => {}
  line.turn = new Promise(resolve => (giveWay = resolve))

  const change: Change = { says, isOut: false }
  const note = (says: unknown) => void (change.says = says)
  const isOther = (other: Change) =>
    other !== change && (change.says === undefined || JSON.stringify(other.says) !== JSON.stringify(change.says))

  /** From now on it cannot reach the server. */
  function end() {
    change.isOut = false
    if (--line.open) return
    lines.delete(key)
    if (!line.isMixed) return
    // The user has long gone on.
    for (const [part, putRight] of line.newest) inOrder(record, putRight, { part }).catch(() => undefined)
  }

  async function putOwnRight() {
    checkAccount()
    const others = line.sent.filter(isOther).map(other => other.says)
    return putRight ? putRight(others) : send(note)
  }
  let before: (() => Promise<unknown>) | undefined
  try {
    if (ownTurn) await ownTurn
    checkAccount()
    if (line.sent.some(other => other.isOut && isOther(other))) line.isMixed = true
    line.sent.push(change)
    change.isOut = true
    before = line.newest.get(part)
    line.newest.delete(part)
    line.newest.set(part, putOwnRight)
    void pause(TURN_MS).then(giveWay)
    const answer = await send(note)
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
