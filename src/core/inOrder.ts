import { pause } from '@/platform/pause'
import { isAnswered } from './answer'
import { forThisAccount, forThisIdentity } from './asker'
import { session } from './session'

/** Nobody waits longer for the change before theirs: where both are out at once, they are put right later. */
const TURN_MS = 3_000
/** For so long the server may still get a change whose line has broken. */
const STRAY_MS = 10_000

interface Order {
  /** What it changes of the record, where several buttons and forms change different things: of each, the newest change has to stand. */
  part?: string
  /** What it sends, where that is known before. Two changes that send the same do no harm to each other. */
  says?: unknown
  /** Looks whether it still stands, and mends it; `others` is what else was sent. Without it, it is sent once more. */
  putRight?: (others: readonly unknown[]) => Promise<unknown>
}

interface Change {
  part: string
  says: unknown
  /** One that is "lost" had no answer, and can reach the server no more. */
  state: 'waits' | 'out' | 'taken' | 'refused' | 'lost'
  putRight: () => Promise<unknown>
}

/** The changes of one record, until none of them can reach it any more. */
interface Line {
  changes: Change[]
  /** Resolves when the next may go out. */
  turn?: Promise<void>
  /** Several were out at once: any of them may have come over any other. */
  isMixed: boolean
}

const lines = new Map<string, Line>()

/**
 * Sends the account's changes of one record, such as "item/5", one after the other, so that the newest wins. An earlier one that the
 * user has given up, or whose line has broken, may still reach the server after it: then the newest is put right, as long as the user
 * acts for the same company. `send` may `note` what it sends, for those that have to put theirs right.
 */
export async function inOrder<T>(
  record: string,
  send: (note: (says: unknown) => void) => Promise<T>,
  { part = '', says, putRight }: Order = {},
): Promise<T> {
  const checkAccount = forThisAccount()
  let checkIdentity = forThisIdentity()
  const key = `${session.accountId}/${record}`
  const line: Line = lines.get(key) ?? { changes: [], isMixed: false }
  lines.set(key, line)
  const ownTurn = line.turn
  let giveWay = () => {}
  line.turn = new Promise(resolve => (giveWay = resolve))

  function note(says: unknown) {
    change.says = says
    // Before, the user may have been asked to act for another company.
    checkIdentity = forThisIdentity()
  }
  const isOther = ({ says }: Change) => says === undefined || JSON.stringify(says) !== JSON.stringify(change.says)
  const change: Change = {
    part,
    says,
    state: 'waits',
    async putRight() {
      checkIdentity()
      return putRight ? putRight(line.changes.filter(isOther).map(other => other.says)) : send(note)
    },
  }
  line.changes.push(change)

  function end(state: Change['state']) {
    change.state = state
    if (line.changes.some(other => ['waits', 'out'].includes(other.state))) return
    lines.delete(key)
    if (!line.isMixed) return
    const newest = new Map(line.changes.filter(other => other.state !== 'refused').map(other => [other.part, other]))
    // The user has long gone on.
    for (const { part, state, putRight } of newest.values())
      if (state === 'taken') inOrder(record, putRight, { part }).catch(() => undefined)
  }

  try {
    if (ownTurn) await ownTurn
    checkAccount()
    line.isMixed ||= line.changes.some(other => other.state === 'out' && isOther(other))
    change.state = 'out'
    void pause(TURN_MS).then(giveWay)
    const answer = await send(note)
    end('taken')
    return answer
  } catch (failure) {
    if (change.state === 'waits' || isAnswered(failure)) end('refused')
    else void pause(STRAY_MS).then(() => end('lost'))
    throw failure
  } finally {
    giveWay()
  }
}
