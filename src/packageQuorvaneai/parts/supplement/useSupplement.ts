import { computed, reactive, ref, shallowReactive } from 'vue'
import { saveLongConversation, type SupplementAnswer } from '@/api/conversations'
import { fieldsOf, listOf, numberOf, rowsOf, textOf } from '@/core/answer'
import { createOnce } from '@/core/createOnce'
import { onOtherUser } from '@/core/sessionLife'
import { toastError } from '@/core/toasts'
import { splitThinkResult } from '@/features/answers/answerText'
import { TASK_PUSHES } from '@/features/conversation/tasks'
import type { Conversation, ConversationPage, ConversationRules, Part } from '@/features/conversation/types'
import { offerWork } from '@/features/generation/offers'
import { translateText } from '@/i18n'
import { showToast } from '@/platform/feedback'
import { isKeyboardOpen } from '@/platform/keyboard'
import { inTime } from '@/platform/pause'
import { AGENT_SOCKET_TYPES } from '@/realtime/agentVocabulary'

/** How long new tasks wait for the answers that they may have come from, in milliseconds. */
const BRIEF = 3000

const heading = () => translateText('补充资料如下：')

const summaryOf = (answers: SupplementAnswer[]): string =>
  [
    heading(),
    ...answers
      .filter(({ question, value }) => question.trim() && value.trim())
      .map(({ question, value }) => `${question.trim()}: ${value.trim()}`),
  ].join('\n')

declare module '@/features/conversation/types' {
  interface Parts {
    /** What the agent wants to know before it goes on. `type`: that of the push, or what the answers are for. */
    questions: { type: number; questions: { question: string; options: string[] }[] }
  }
}

interface QuestionSet extends Omit<Part<'questions'>, 'kind'> {
  conversation: Conversation
  save: (body: Parameters<typeof saveLongConversation>[0]) => Promise<string>
}

/** Questions that are put to the user, the oldest first. */
const waiting = shallowReactive<QuestionSet[]>([])
onOtherUser(() => (waiting.length = 0))

const withdraw = (set: QuestionSet) => {
  const place = waiting.indexOf(set)
  if (place >= 0) waiting.splice(place, 1)
}

export function openQuestions({ type, questions }: Part<'questions'>, conversation: Conversation): void {
  const isOpen = waiting.some(
    set => set.conversation.key === conversation.key && JSON.stringify(set.questions) === JSON.stringify(questions),
  )
  if (!isOpen) waiting.push({ conversation, type, questions, save: createOnce({ create: saveLongConversation }) })
}

/** They also stand below the answer, for whoever closes them, or is writing just then. */
const ask: ConversationRules['pushes'][number] = ({ type, data, turn }, conversation) => {
  const questions = rowsOf(fieldsOf(data).questions).map(({ question, options }) => ({
    question: textOf(question),
    options: listOf(options).map(option => textOf(option)),
  }))
  if (!questions.length) return
  const isOfTurn = type === AGENT_SOCKET_TYPES.TURN_QUESTIONS
  const part = { kind: 'questions' as const, type: isOfTurn ? type : numberOf(fieldsOf(data).type), questions }
  turn.attach(part)
  if (!isKeyboardOpen.value) openQuestions(part, conversation)
}

/** The questions of the agent on an AI page: each conversation has its own. */
export function useSupplement(talk: () => ConversationPage) {
  const data = computed(() => waiting.find(({ conversation }) => conversation.key === talk().conversation.key))
  const sending = shallowReactive(new Set<QuestionSet>())
  /** The user does not watch the answers go out. */
  const isHidden = ref(false)
  const submitting = computed(() => !!data.value && sending.has(data.value))
  const visible = computed(() => !!data.value && !talk().lock && !(submitting.value && isHidden.value))

  function thank(set: QuestionSet) {
    withdraw(set)
    showToast({ text: '已提交补充描述', kind: 'success', duration: 1500 })
  }

  async function save(answers: SupplementAnswer[], set: QuestionSet, selectType: number) {
    const { conversation, type } = set
    sending.add(set)
    isHidden.value = false
    try {
      const questions = answers.map(({ question, value }) => ({ question, value }))
      const reply = await set.save({ questions, memoryId: conversation.id, type, selectType })
      const summary = summaryOf(answers)
      // An answer that costs something is asked for with it.
      if (summary !== heading()) conversation.addTurn({ parts: [{ kind: 'text', text: summary }], sent: { text: summary } })
      if (reply && reply !== heading()) {
        conversation.lastTurn.add({ parts: [{ kind: 'answer', ...splitThinkResult(reply) }] })
        offerWork(selectType, conversation, conversation.lastTurn)
      }
      thank(set)
    } catch (failure) {
      toastError(failure, '提交补充描述失败')
    } finally {
      sending.delete(set)
    }
  }

  let saving = Promise.resolve()
  return {
    state: reactive({ visible, submitting, data }),
    pushes: {
      [AGENT_SOCKET_TYPES.SUPPLEMENT_QUESTIONS]: ask,
      [AGENT_SOCKET_TYPES.TURN_QUESTIONS]: ask,
      // What the agent begins because of the answers stands below them.
      [AGENT_SOCKET_TYPES.EXECUTION_RECORD](push, conversation) {
        const isLast = push.turn === conversation.lastTurn
        void inTime(BRIEF, saving).then(() => {
          const turn = isLast ? conversation.lastTurn : push.turn
          TASK_PUSHES[AGENT_SOCKET_TYPES.EXECUTION_RECORD]!({ ...push, turn }, conversation)
        })
      },
    } satisfies ConversationRules['pushes'],
    close() {
      if (submitting.value) isHidden.value = true
      else if (data.value) withdraw(data.value)
    },
    submit(answers: SupplementAnswer[], selectType: number) {
      const set = data.value
      if (!set || submitting.value) return
      if (summaryOf(answers) === heading()) showToast('请至少回答一个问题')
      else if (set.type !== AGENT_SOCKET_TYPES.TURN_QUESTIONS) saving = save(answers, set, selectType)
      // The agent may ask in the midst of its work, when the user cannot.
      else if (talk().ask(summaryOf(answers), {})) thank(set)
    },
  }
}
