import type { ImConversation, ImMessage } from './sdk'

/** What pages hear of the chat service. */
export interface ImEvents {
  /** New messages, those among them that the user sent from elsewhere too, and pictures that were sent here. */
  messageReceived: ImMessage[]
  /** After a conversation was marked read the list comes in a record. */
  conversationListUpdated: ImConversation[] | { conversationList: ImConversation[] }
  networkStatusChange: { state?: string }
  friendListUpdated: unknown
  /** A group has another name, picture or members. */
  groupUpdated: { groupID: string }
  messageRevoked: ImMessage[]
  messageModified: ImMessage[]
}

type Listener<Name extends keyof ImEvents = keyof ImEvents> = (payload: ImEvents[Name]) => void
type Callbacks = { [Name in keyof ImEvents as `on${Capitalize<Name>}`]?: Listener<Name> | null }

const EVENT_NAMES: readonly string[] = [
  'messageReceived',
  'conversationListUpdated',
  'networkStatusChange',
  'friendListUpdated',
  'groupUpdated',
  'messageRevoked',
  'messageModified',
] satisfies (keyof ImEvents)[]

let unnamed = 0

export type ImListeners = ReturnType<typeof createImListeners>

/**
 * Who follows the chat service, by event and by an id of their own. All are forgotten when the user signs out or is kicked
 * out, so pages add theirs after every sign-in; the same id again replaces.
 */
export function createImListeners() {
  const listeners = new Map<string, Map<string, Listener<never>>>()
  let callbacks: Callbacks = {}

  /** Answers the id; null for an event that there isn't. */
  function addEventListener<Name extends keyof ImEvents>(
    name: Name,
    listener: Listener<Name>,
    id = `listener_${++unnamed}`,
  ): string | null {
    if (!EVENT_NAMES.includes(name) || typeof listener !== 'function') return null
    const own = listeners.get(name) ?? new Map<string, Listener<never>>()
    listeners.set(name, own.set(id, listener))
    return id
  }

  function removeEventListener(name: keyof ImEvents, id?: string | null): boolean {
    if (!id || !EVENT_NAMES.includes(name)) return false
    listeners.get(name)?.delete(id)
    return true
  }

  /** One listener more for an event, heard after the others; null takes it away. */
  const setEventCallback = (given: Callbacks): void => void Object.assign(callbacks, given)

  function tell<Name extends keyof ImEvents>(name: Name, payload: ImEvents[Name]): void {
    const callback = callbacks[`on${name[0]!.toUpperCase()}${name.slice(1)}` as keyof Callbacks]
    for (const listener of [...(listeners.get(name)?.values() ?? []), callback]) {
      try {
        listener?.(payload as never)
      } catch (error) {
        reportError(error)
      }
    }
  }

  function forgetAll(): void {
    listeners.clear()
    callbacks = {}
  }

  return { addEventListener, removeEventListener, setEventCallback, tell, forgetAll }
}
