import { ImConnection } from './connection'
import { conversationsOver } from './conversations'
import { createImListeners } from './listeners'
import { messagesOver } from './messages'
import { peopleOver } from './people'

/** The chat service as pages use it: a connection that is kept up, who follows it, and all that can be asked over it. */
export function createImService() {
  const listeners = createImListeners()
  const { addEventListener, removeEventListener, setEventCallback } = listeners
  const connection = new ImConnection(listeners)
  return Object.assign(connection, {
    addEventListener,
    removeEventListener,
    setEventCallback,
    ...messagesOver(connection),
    ...conversationsOver(connection),
    ...peopleOver(connection),
  })
}

export type ImService = ReturnType<typeof createImService>

/** The one connection to the chat service. Nothing runs before somebody signs in, see `ensureImLogin`. */
export const imService: ImService = createImService()
