import type { Ref } from 'vue'
import { inspectUserMessage, TALK_TYPES } from '@/api/conversations'
import { fetchFile } from '@/components/later'
import { currentIdentity } from '@/core/identity'
import { COMPANY_PUSHES } from '@/features/companies/talk/companies'
import { COMMON_PUSHES, endAwaited } from '@/features/conversation/pushes'
import { ownPageOf } from '@/features/conversation/stored/openStoredConversation'
import { TASK_PUSHES } from '@/features/conversation/tasks'
import type { ConversationRules } from '@/features/conversation/types'
import { CREDIT, type Decision } from '@/features/decisions/useDecision'
import { debateQuestion, resumeDebatesOf } from '@/features/deepDebate/inConversation'
import { debateTopicRefusal } from '@/features/deepDebate/topic'
import { withGenerationNotices } from '@/features/generation/generationNotices'
import { ORDER_PUSHES } from '@/features/generation/orders'
import { TALK_RECORDS } from '@/features/secretary/records'
import { AGENT_SOCKET_TYPES } from '@/realtime/agentVocabulary'
import type { useAnswerTools } from '../../../parts/answerActions/useAnswerTools'

type Pushes = ConversationRules['pushes']
const inTurn = (type: number, ...tables: Pushes[]): Pushes => ({
  [type]: (push, conversation) => tables.forEach(pushes => pushes[type]!(push, conversation)),
})

/** How the app's main AI page talks. */
export const longConversationRules = (
  isDeepThinking: Ref<boolean>,
  isDeepDebate: Ref<boolean>,
  decision: Decision,
  { actions, feedback, speaker }: ReturnType<typeof useAnswerTools>,
  ownPushes: Pushes,
): ConversationRules => ({
  shows: stored => !ownPageOf(stored),
  prompt() {
    const type = isDeepThinking.value ? 'longConversationDeptThinking' : 'longConversationDefault'
    // The agent answers a company otherwise than a person.
    const { identityType, identityId } = currentIdentity()
    return { type, decisionType: decision.scenario?.code, identityType, identityId }
  },
  debate: debateQuestion,
  isDebating: () => isDeepDebate.value,
  isDeepThinking: () => isDeepThinking.value,
  keepsText: () => isDeepThinking.value,
  written: decision.written,
  isBlank: decision.isBlank,
  refuse: asked => decision.refusal(asked) ?? (isDeepDebate.value ? debateTopicRefusal(asked.text) : undefined),
  onSend({ text }) {
    decision.onSend()
    speaker.onSend()
    inspectUserMessage(text)
  },
  onShow(page, stored) {
    isDeepThinking.value = stored?.selectedType === TALK_TYPES.deepThinking
    isDeepDebate.value = false
    page.mode = !stored || isDeepThinking.value ? 'deep-thinking-plus' : 'deep-thinking'
    if (stored || decision.chosen === CREDIT) decision.choose('')
    if (!stored) return
    void feedback.load(page)
    void resumeDebatesOf(page.conversation)
  },
  onEnd: (message, isWhole) => isWhole && speaker.onEnd(message),
  onStop: () => speaker.turn(false),
  actions,
  readAloud: speaker.read,
  pushes: withGenerationNotices({
    ...COMMON_PUSHES,
    ...TASK_PUSHES,
    ...ORDER_PUSHES,
    ...COMPANY_PUSHES,
    ...ownPushes,
    ...inTurn(AGENT_SOCKET_TYPES.EXECUTION_PROGRESS, COMPANY_PUSHES, TASK_PUSHES),
    // A card of a task begins in `ownPushes`: the supplement questions let it wait until their answers stand above it.
    ...inTurn(AGENT_SOCKET_TYPES.EXECUTION_RECORD, COMPANY_PUSHES, ownPushes),
    ...inTurn(AGENT_SOCKET_TYPES.EXECUTION_END, COMPANY_PUSHES, TASK_PUSHES),
    [AGENT_SOCKET_TYPES.MUTUAL_AID_PROMPT]: ({ turn }, conversation) => {
      endAwaited(conversation, turn)
      turn.add({ parts: [{ kind: 'help' }] })
    },
  }),
  records: TALK_RECORDS,
  cards: fetchFile(() => import('./cards')).then(({ CARDS }) => CARDS),
})
