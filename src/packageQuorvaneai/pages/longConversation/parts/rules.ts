import type { Ref } from 'vue'
import { inspectUserMessage } from '@/api/conversations'
import { fieldsOf, textOf } from '@/core/answer'
import { ownPageOf } from '@/features/conversation/openStoredConversation'
import { COMMON_PUSHES } from '@/features/conversation/pushes'
import { COMMON_RECORDS } from '@/features/conversation/storedMessages'
import { TASK_PUSHES } from '@/features/conversation/tasks'
import type { ConversationRules, Push } from '@/features/conversation/types'
import type { Decision } from '@/features/decisions/useDecision'
import AiBeanOrderCard from '@/features/generation/AiBeanOrderCard.vue'
import { ORDER_PUSHES, ORDER_RECORDS } from '@/features/generation/orders'
import PptGeneratingCard from '@/features/generation/PptGeneratingCard.vue'
import { storage } from '@/platform/storage'
import HelpCard from './HelpCard.vue'
import { laterPushes, LATER_RECORDS } from './laterKinds'
import type { Supplement } from './useSupplement'

/** Whom the user acts as; the agent answers a company otherwise than a person. */
function identityInUse() {
  const { identityType, identityId } = fieldsOf(storage.get('currentIdentity'))
  return { identityType: textOf(identityType), identityId: textOf(identityId) }
}

/** How the app's main AI page talks. */
export const longConversationRules = (
  isDeepThinking: Ref<boolean>,
  decision: Decision,
  supplement: Supplement,
  onQuota: (push: Push) => void,
): ConversationRules => ({
  shows: stored => !ownPageOf(stored),
  prompt: () => ({
    type: isDeepThinking.value ? 'longConversationDeptThinking' : 'longConversationDefault',
    decisionType: decision.scenario?.code,
    ...identityInUse(),
  }),
  isDeepThinking: () => isDeepThinking.value,
  keepsText: () => isDeepThinking.value,
  refuse: ({ files }) => decision.refusal(files.length > 0),
  onSend({ text }) {
    decision.onSend()
    inspectUserMessage(text)
  },
  pushes: {
    ...COMMON_PUSHES,
    ...TASK_PUSHES,
    ...ORDER_PUSHES,
    ...laterPushes(onQuota),
    11: supplement.ask,
    12: supplement.ask,
    16: (push, conversation) => supplement.afterSaving(() => TASK_PUSHES[16]!(push, conversation)),
    48: (_, conversation) => void conversation.add({ role: 'ai', parts: [{ kind: 'help' }] }),
  },
  records: { ...COMMON_RECORDS, ...ORDER_RECORDS, ...LATER_RECORDS },
  cards: { task: PptGeneratingCard, order: AiBeanOrderCard, help: HelpCard },
})
