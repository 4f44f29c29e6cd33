import { onScopeDispose, type Ref } from 'vue'
import { fieldsOf, numberOf } from '@/core/answer'
import { appEvents } from '@/core/events'
import { isLoggedIn } from '@/core/session'
import type { AgentCommonSocket } from '@/realtime/agentCommonSocket'
import type { AgentCommonFrame } from '@/realtime/agentVocabulary'
import { getAgentCommonSocket } from '@/realtime/channels'
import { takingAll } from '@/realtime/listeners'
import type { Conversation, ConversationRules } from './types'

/**
 * Hands what the agent pushes to the conversation on the screen; a channel is open for that one alone. Call the answer whenever
 * the conversation changes, or another page may have taken the channel.
 */
export function usePushes(shown: Readonly<Ref<Conversation>>, pushes: ConversationRules['pushes']): () => void {
  let channel: AgentCommonSocket | undefined
  let stopListening = () => {}

  function take(frame: AgentCommonFrame) {
    const data = frame.data ?? frame
    const type = numberOf(frame.type) || numberOf(fieldsOf(data).type)
    pushes[type]?.({ type, data, frame }, shown.value)
  }
  onScopeDispose(appEvents.on('globalExecutionUpdate', record => take({ type: record.type, data: record })))
  onScopeDispose(() => channel?.close())

  return () => {
    stopListening()
    if (!isLoggedIn()) return
    channel = getAgentCommonSocket(undefined, shown.value.id)
    stopListening = channel.on('message', takingAll(take))
    if (!channel.isActive) channel.connect()
  }
}
