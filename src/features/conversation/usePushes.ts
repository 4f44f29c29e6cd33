import { onScopeDispose, type Ref } from 'vue'
import { fieldsOf, numberOf } from '@/core/answer'
import { appEvents } from '@/core/events'
import { isLoggedIn } from '@/core/session'
import type { AgentCommonSocket } from '@/realtime/agentCommonSocket'
import type { AgentCommonFrame } from '@/realtime/agentVocabulary'
import { getAgentCommonSocket } from '@/realtime/channels'
import { takingAll } from '@/realtime/listeners'
import type { Conversation, ConversationRules } from './types'

/** Only the page in front hears the channel, also where another one shows the same conversation. */
let stopListening = () => {}

/**
 * Hands what the agent pushes to the conversation on the screen; a channel is open for that one alone. Call the answer whenever
 * the conversation changes, or another page may have taken the channel.
 */
export function usePushes(shown: Readonly<Ref<Conversation>>, pushes: ConversationRules['pushes']): () => void {
  let channel: AgentCommonSocket | undefined
  let stopOwn: typeof stopListening | undefined

  function takeFrame(frame: AgentCommonFrame, conversation = shown.value) {
    const data = frame.data ?? frame
    const type = numberOf(frame.type) || numberOf(fieldsOf(data).type)
    pushes[type]?.({ type, data, frame }, conversation)
  }
  onScopeDispose(appEvents.on('globalExecutionUpdate', record => takeFrame({ type: record.type, data: record })))
  onScopeDispose(() => stopOwn === stopListening && channel?.close())

  return () => {
    stopListening()
    if (!isLoggedIn()) return
    const conversation = shown.value
    channel = getAgentCommonSocket(undefined, conversation.id)
    stopOwn = stopListening = channel.on(
      'message',
      takingAll(frame => takeFrame(frame, conversation)),
    )
    if (!channel.isActive) channel.connect()
  }
}
