import { shallowRef } from 'vue'
import { fieldsOf, isAnswered } from './answer'
import { inOrder } from './inOrder'

const copyOf = <T>(values: T): T => JSON.parse(JSON.stringify(values))
const areSame = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other)

/**
 * A list as the user has it, with what others have added and removed since. `before`: what the server may have held then; an entry
 * that it held in any case, and holds no more, was removed elsewhere.
 */
export function joinedList<T>(own: readonly T[], before: readonly (readonly T[])[], now: readonly T[]): T[] {
  const isIn = (one: T) => (list: readonly T[]) => list.some(other => areSame(one, other))
  return [
    ...own.filter(one => isIn(one)(now) || !before.every(isIn(one))),
    ...now.filter(one => !isIn(one)(own) && !before.some(isIn(one))),
  ]
}

/**
 * What has to be sent again of a record, as an older copy may have come over it since: the fields of `sent` that say `now` what one of
 * the `older` copies says. What others have changed since stays.
 */
function overwritten<Values extends object>(sent: Values, now: Partial<Values>, older: readonly unknown[]): Partial<Values> {
  const isOlder = ([name, value]: [string, unknown]) => {
    const stands = now[name as keyof Values]
    return name in now && !areSame(stands, value) && older.some(copy => areSame(fieldsOf(copy)[name], stands))
  }
  return Object.fromEntries(Object.entries(sent).filter(isOlder)) as Partial<Values>
}

interface Saving<Values> {
  /** The record, and what is changed of it: see `inOrder`. */
  record: string
  part?: string
  /** Reads what the server holds by now. */
  load: () => Promise<Partial<Values>>
  send: (values: Values, changed: Partial<Values>, stopped: AbortSignal) => Promise<unknown>
  /** From `whileSending`. */
  stopped: AbortSignal
}

/**
 * Tells what the user has changed in `values`, and saves it. Where an answer was lost, the server holds either what was sent or what
 * was there before: whatever differs from one of them is a change, also what the user has set back. Of the `lists`, each entry is a
 * change of its own.
 */
export function changesIn<Values extends object>(values: Values, lists: readonly string[] = []) {
  /** What the server, or the page, held last, and what was sent since without an answer. */
  const held = shallowRef([copyOf(values)])
  const changedNames = () =>
    (Object.keys(values) as (keyof Values & string)[]).filter(name =>
      held.value.some(state => !areSame(state[name], values[name])),
    )

  const changes = {
    /** What the server held when that was last known. */
    stored: (): Values => held.value[0]!,

    /** All that it may hold. */
    held: (): readonly Values[] => held.value,

    /** A copy of what has changed. */
    changed: () => copyOf(Object.fromEntries(changedNames().map(name => [name, values[name]]))) as Partial<Values>,

    /** Whether the user would lose something. What was undefined doesn't count: the page may have chosen it for them. */
    isChanged: () => changedNames().some(name => held.value[0]![name] !== undefined),

    /** The values are stored as they are now. */
    keep: () => void (held.value = [copyOf(values)]),

    /** Takes over what the server holds by now. What has changed here stays as it is, and counts as changed. */
    follow(stored: Partial<Values>) {
      const [names, own, before] = [changedNames(), { ...values }, held.value]
      Object.assign(values, stored)
      held.value = [{ ...before[0]!, ...copyOf(stored) }]
      for (const name of names) {
        const listIn = (state: Values) => state[name] as unknown[]
        const joined = () => joinedList(listIn(own), before.map(listIn), listIn(values))
        Object.assign(values, { [name]: lists.includes(name) ? joined() : own[name] })
      }
    },

    /** Sends the values as they are now; what the user changes meanwhile stays a change. */
    async send<T>(request: () => Promise<T>): Promise<T> {
      const sent = copyOf(values)
      held.value = [...held.value, sent]
      try {
        const answer = await request()
        // Of what was sent later, nobody knows yet.
        if (held.value.includes(sent)) held.value = held.value.slice(held.value.indexOf(sent))
        return answer
      } catch (failure) {
        if (isAnswered(failure)) held.value = held.value.filter(state => state !== sent)
        throw failure
      }
    },

    /** Lays what the user has changed over what the server holds by now, and sends it. */
    async save({ record, part, load, send, stopped }: Saving<Values>): Promise<unknown> {
      let own: Partial<Values>
      let sent: Values
      async function sendNewest(note: (sent: Values) => void) {
        const stored = await load()
        // The user may be writing on.
        stopped.throwIfAborted()
        changes.follow(stored)
        ;[own, sent] = [changes.changed(), copyOf(values)]
        note(sent)
        return changes.send(() => send(values, own, stopped))
      }
      async function putRight(others: readonly unknown[]) {
        const now = await load()
        // An older copy has also taken back what another phone had changed.
        const wanted = { ...overwritten(sent, now, others), ...own }
        const isThere = ([name, value]: [string, unknown]) => areSame(now[name as keyof Values], value)
        if (Object.entries(wanted).every(isThere)) return
        await send({ ...sent, ...now, ...wanted }, wanted, new AbortController().signal)
      }
      const answer = await inOrder(record, sendNewest, { part, putRight })
      // Whoever no longer waits doesn't want what follows.
      stopped.throwIfAborted()
      return answer
    },
  }
  return changes
}

export type Changes<Values extends object> = ReturnType<typeof changesIn<Values>>
