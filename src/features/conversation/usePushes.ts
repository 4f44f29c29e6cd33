import { onScopeDispose, type Ref } from 'vue'
import { fieldsOf, numberOf } from '@/core/answer'
import { appEvents } from '@/core/events'
import { isLoggedIn } from '@/core/session'
import { inTime } from '@/platform/pause'
import type { AgentCommonSocket } from '@/realtime/agentCommonSocket'
import type { AgentCommonFrame } from '@/realtime/agentVocabulary'
import { getAgentCommonSocket } from '@/realtime/channels'
import { typeOf } from './prices'
import { isDoubtful, turnOfPush } from './turnOfPush'
import type { Conversation, ConversationRules, NewMessage } from './types'

/** How long a push waits for the stored talk, in milliseconds. */
const PATIENCE = 5000

/** Only the page in front hears the channel, also where another one shows the same conversation. */
let stopListening = () => {}

/**
 * Hands what the agent pushes to the conversation on the screen; a channel is open for that one alone. Call the answer whenever the
 * conversation changes, or another page may have taken the channel.
 */
export function usePushes(
  shown: Readonly<Ref<Conversation>>,
  { pushes, records }: Pick<ConversationRules, 'pushes' | 'records'>,
  readStored: () => Promise<NewMessage[] | undefined>,
): () => void {
  let channel: AgentCommonSocket | undefined
  let stopOwn: typeof stopListening | undefined

  async function take(frame: AgentCommonFrame, conversation: Conversation): Promise<void> {
    const data = frame.data ?? frame
    const type = typeOf({ type: numberOf(frame.type) || fieldsOf(data).type, data })
    const handle = pushes[type]
    if (!handle) return
    const cameAt = Date.now()
    const stored = isDoubtful(type, conversation) ? await inTime(PATIENCE, readStored()) : undefined
    const turn = turnOfPush({ type, data, cameAt }, conversation, stored, records)
    handle({ type, data, frame, turn }, conversation)
  }
  const takeFrame = (frame: AgentCommonFrame, conversation = shown.value) =>
    take(frame, conversation).catch(error => reportError(error))
  onScopeDispose(appEvents.on('globalExecutionUpdate', record => takeFrame({ type: record.type, data: record })))
  onScopeDispose(() => stopOwn === stopListening && channel?.close())

  return () => {
    stopListening()
    if (!isLoggedIn()) return
    const conversation = shown.value
    channel = getAgentCommonSocket(undefined, conversation.id)
    stopOwn = stopListening = channel.on('message', frame => takeFrame(frame, conversation))
    if (!channel.isActive) channel.connect()
  }
}
