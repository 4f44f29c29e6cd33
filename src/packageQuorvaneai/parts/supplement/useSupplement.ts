import { reactive } from 'vue'
import { saveLongConversation, type SupplementAnswer } from '@/api/conversations'
import { fieldsOf, listOf, numberOf, rowsOf, textOf } from '@/core/answer'
import { toastError } from '@/core/toasts'
import { splitThinkResult } from '@/features/answers/answerText'
import { TASK_PUSHES } from '@/features/conversation/tasks'
import type { ConversationPage, ConversationRules } from '@/features/conversation/types'
import { offerWork } from '@/features/generation/offers'
import { translateText } from '@/i18n'
import { showToast } from '@/platform/feedback'
import { PUSH } from '@/realtime/agentVocabulary'

const heading = () => translateText('补充资料如下：')

const summaryOf = (answers: SupplementAnswer[]): string =>
  [
    heading(),
    ...answers
      .filter(({ question, value }) => question.trim() && value.trim())
      .map(({ question, value }) => `${question.trim()}: ${value.trim()}`),
  ].join('\n')

/** The questions that the agent wants answered before it goes on. */
export function useSupplement() {
  const state = reactive({
    visible: false,
    submitting: false,
    data: { type: 0, questions: [] as { question: string; options: string[] }[] },
  })

  const ask: ConversationRules['pushes'][number] = ({ type, data }) => {
    const questions = rowsOf(fieldsOf(data).questions).map(({ question, options }) => ({
      question: textOf(question),
      options: listOf(options).map(option => textOf(option)),
    }))
    if (!questions.length) return
    state.data = { type: type === PUSH.TURN_QUESTIONS ? type : numberOf(fieldsOf(data).type), questions }
    state.visible = true
  }

  const thank = () => {
    state.visible = false
    showToast({ text: '已提交补充描述', kind: 'success', duration: 1500 })
  }

  async function save(answers: SupplementAnswer[], { conversation }: ConversationPage, selectType: number) {
    state.submitting = true
    try {
      const questions = answers.map(({ question, value }) => ({ question, value }))
      const reply = await saveLongConversation({ questions, memoryId: conversation.id, type: state.data.type, selectType })
      const summary = summaryOf(answers)
      if (summary !== heading()) conversation.add({ role: 'user', parts: [{ kind: 'text', text: summary }] })
      if (reply && reply !== heading()) {
        conversation.add({ role: 'ai', parts: [{ kind: 'answer', ...splitThinkResult(reply) }] })
        offerWork(selectType, conversation)
      }
      thank()
    } catch (failure) {
      toastError(failure, '提交补充描述失败')
    } finally {
      state.submitting = false
    }
  }

  let saving = Promise.resolve()
  return {
    state,
    pushes: {
      [PUSH.SUPPLEMENT_QUESTIONS]: ask,
      [PUSH.TURN_QUESTIONS]: ask,
      // What the agent begins because of the answers stands below them.
      [PUSH.EXECUTION_RECORD]: (push, conversation) =>
        void saving.then(() => TASK_PUSHES[PUSH.EXECUTION_RECORD]!(push, conversation)),
    } satisfies ConversationRules['pushes'],
    submit(answers: SupplementAnswer[], page: ConversationPage, selectType: number) {
      if (summaryOf(answers) === heading()) showToast('请至少回答一个问题')
      else if (state.data.type !== PUSH.TURN_QUESTIONS) saving = save(answers, page, selectType)
      // The agent may ask in the midst of its work, when the user cannot.
      else if (page.ask(summaryOf(answers), {})) thank()
    },
  }
}
