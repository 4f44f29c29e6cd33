import { wsBaseUrl } from '@/core/config'
import { session } from '@/core/session'
import { RELIABLE_PROTOCOL } from './agentVocabulary'
import type { ConnectionRules } from './reconnectingSocket'

/** How the channels of the agent service connect. */
export const agentConnection = {
  headers: () => ({ satoken: session.token }),
  timeout: 60_000,
  retryDelay: attempt => Math.min(1000 * 2 ** (attempt - 1), 16_000),
  waitsForNetwork: true,
} satisfies Partial<ConnectionRules>

export const agentAddress = (path: string): string => `${wsBaseUrl}/ws/agent/${path}`

/** A frame by which the app steers what the service sends it. */
export const agentControlFrame = (command: string, fields: object): string =>
  JSON.stringify({ protocolVersion: RELIABLE_PROTOCOL, command, ...fields })
