import { fieldsOf, type Fields } from '@/core/answer'
import { appEvents } from '@/core/events'
import { updateExecutionRecord, upsertExecutionRecord } from '@/core/executionRecords'
import { AgentChatSocket, agentChatSockets } from './agentChatSocket'
import { AgentCommonSocket, agentCommonSockets } from './agentCommonSocket'
import { currentAgentAccountId, AGENT_SOCKET_TYPES, type AgentCommonFrame } from './agentVocabulary'
import { takingAll } from './listeners'
import { currentAgentSessionId } from './memoryId'

/** The session of the channel that follows the account's background tasks, whatever page is open. */
const EXECUTION_SESSION = '99'

function openChannel(accountId: string, sessionId: string): AgentCommonSocket {
  const channel = new AgentCommonSocket(accountId, sessionId)
  agentCommonSockets.set(channel.connectionKey, channel)
  return channel
}

/** The push channel of a conversation, not connected yet if it is new. The channel of any other conversation closes. */
export function getAgentCommonSocket(accountId?: string, sessionId?: string): AgentCommonSocket {
  const [account, session] = [accountId || currentAgentAccountId(), sessionId || currentAgentSessionId()]
  const known = agentCommonSockets.get(`${account}_${session}`)
  if (known) return known
  for (const channel of agentCommonSockets.values()) if (channel.sessionId !== EXECUTION_SESSION) channel.close()
  return openChannel(account, session)
}

/** The channel that carries the prompts of `id`, not connected yet if it is new. Any other one closes. */
export function getAgentChatSocket(id?: string): AgentChatSocket {
  const key = id && id !== 'null' && id !== 'undefined' ? id : `temp_${Date.now()}`
  const known = agentChatSockets.get(key)
  if (known) return known
  for (const channel of agentChatSockets.values()) channel.close()
  const channel = new AgentChatSocket(key)
  agentChatSockets.set(key, channel)
  return channel
}

/** The record of a push, with what its frame says of the notice about it. The frame's own type is no kind of task. */
const recordOf = (frame: AgentCommonFrame): Fields => ({
  ...fieldsOf(frame.data ?? { ...frame, type: undefined }),
  notificationTargets: Array.isArray(frame.notificationTargets) ? frame.notificationTargets.filter(Boolean) : [],
})

const isProgress = (frame: AgentCommonFrame) => Number(frame.type) === AGENT_SOCKET_TYPES.EXECUTION_PROGRESS

/** The end of a task may name its type only in its data. */
const isEnd = (frame: AgentCommonFrame) => Number(frame.type ?? fieldsOf(frame.data).type) === AGENT_SOCKET_TYPES.EXECUTION_END

/** Questions to the user come under the same type as some records. */
const isRecord = (frame: AgentCommonFrame) =>
  Number(frame.type) === AGENT_SOCKET_TYPES.EXECUTION_RECORD ||
  (Number(frame.type) === AGENT_SOCKET_TYPES.SUPPLEMENT_QUESTIONS && !Array.isArray(fieldsOf(frame.data ?? frame).questions))

function keepRecord(frame: AgentCommonFrame): void {
  if (isProgress(frame)) updateExecutionRecord(recordOf(frame))
  else if (isRecord(frame)) upsertExecutionRecord(recordOf(frame), { announces: false })
  else if (isEnd(frame)) upsertExecutionRecord(recordOf(frame))
}

/** The push's own number stands as `type`, so the kind of the task gets a field of its own. */
function passOn(frame: AgentCommonFrame): void {
  const type = isProgress(frame) ? AGENT_SOCKET_TYPES.EXECUTION_PROGRESS : isEnd(frame) && AGENT_SOCKET_TYPES.EXECUTION_END
  if (!type) return
  const record = recordOf(frame)
  appEvents.emit('globalExecutionUpdate', { ...record, type, kind: record.type })
}

/**
 * Keeps the records and notices of the background tasks up to date. Every frame counts as taken: one that was refused would
 * hold up all that follow.
 */
function followTasks(channel: AgentCommonSocket): void {
  channel.on('message', takingAll(keepRecord))
  channel.on('message', takingAll(passOn))
}

/** The signed-in account's execution channel, connected; undefined while nobody is signed in. */
export function getExecutionSocket(): AgentCommonSocket | undefined {
  const account = currentAgentAccountId()
  if (!account) return undefined
  let channel = agentCommonSockets.get(`${account}_${EXECUTION_SESSION}`)
  if (!channel) followTasks((channel = openChannel(account, EXECUTION_SESSION)))
  if (!channel.isActive) channel.connect()
  return channel
}
