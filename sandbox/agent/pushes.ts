import type { WebSocket } from 'ws'
import { fieldsOf, parseJson, textOf } from '@/core/answer'
import { AGENT_SOCKET_TYPES } from '@/realtime/agentVocabulary'
import { perAccount, withAddresses, type Account } from '../world'
import { EventLog } from './eventLog'
import { Line, weatherOf } from './line'
import { notePush } from './talks'

export interface Push {
  type: number
  data: unknown
  notificationTargets?: string[]
}

/** The background tasks of an account have a channel of their own, whatever is talked about. */
export const TASKS_SESSION = '99'

/** What an account's conversations are told, each by its own channel. */
const channelsOf = perAccount(() => new Map<string, { log: EventLog<Push>; lines: Set<Line> }>())

const opened = perAccount((): string[] => [])
/** The conversation whose channel the account has opened last, but for this one. */
export const newestSession = (account: Account, other?: string): string =>
  opened(account).findLast(session => session !== other) ?? ''

function channelOf(account: Account, sessionId: string) {
  const channels = channelsOf(account)
  const channel = channels.get(sessionId) ?? { log: new EventLog<Push>(), lines: new Set<Line>() }
  channels.set(sessionId, channel)
  return channel
}

/** Reliable pushes reach a phone that is away as soon as it is back; plain ones are lost then. Answers whether one is there. */
export function push(account: Account, sessionId: string, given: Push, reliable = true): boolean {
  const frame = withAddresses(given)
  notePush(account, sessionId, frame)
  const { log, lines } = channelOf(account, sessionId)
  const sent = reliable ? log.add(frame) : frame
  for (const line of lines) line.send(sent, reliable ? 'reliable' : 'plain')
  return lines.size > 0
}

export function servePushes(socket: WebSocket, sessionId: string, account: Account): void {
  const { log, lines } = channelOf(account, sessionId)
  if (sessionId !== TASKS_SESSION) opened(account).push(sessionId)
  const line = new Line(socket, weatherOf(account), text => {
    const { command, lastAckEventId } = fieldsOf(parseJson(text))
    if (command === 'ACK') log.acknowledge(textOf(lastAckEventId))
    if (command !== 'RESUME') return
    // Only from here on: a newer push that came first would make the missed ones look old.
    lines.add(line)
    for (const frame of log.after(textOf(lastAckEventId))) line.send(frame, 'reliable')
  })
  socket.on('close', () => lines.delete(line))
  line.send({ type: AGENT_SOCKET_TYPES.CONNECT_SUCCESS, data: null }, 'plain')
}
