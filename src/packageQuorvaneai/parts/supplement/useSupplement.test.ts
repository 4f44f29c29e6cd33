import { reactive } from 'vue'
import { beforeEach, expect, test, vi } from 'vitest'
import { saveLongConversation } from '@/api/conversations'
import { clearSessionState } from '@/core/sessionLife'
import { splitThinkResult } from '@/features/answers/answerText'
import { createConversation } from '@/features/conversation/conversation'
import type { ConversationPage, Part } from '@/features/conversation/types'
import { AGENT_SOCKET_TYPES } from '@/realtime/agentVocabulary'
import { openQuestions, useSupplement } from './useSupplement'

vi.mock('@/api/conversations')

const { SUPPLEMENT_QUESTIONS: QUESTIONS, EXECUTION_RECORD: TASK } = AGENT_SOCKET_TYPES
beforeEach(() => {
  vi.useFakeTimers()
  clearSessionState()
})

function openPage() {
  const [first, second] = [createConversation('1'), createConversation('2')]
  first.lastTurn.add({ parts: [{ kind: 'answer', ...splitThinkResult('还有几点想确认。') }] })
  const talk = reactive({ conversation: first, lock: undefined }) as unknown as ConversationPage & { conversation: typeof first }
  const supplement = useSupplement(() => talk)
  const ask = (question: string, conversation = first) =>
    supplement.pushes[QUESTIONS]!(
      { type: QUESTIONS, data: { questions: [{ question }] }, frame: {}, turn: conversation.lastTurn },
      conversation,
    )
  const shown = () => supplement.state.visible && supplement.state.data?.questions[0]?.question
  return { first, second, talk, supplement, ask, shown }
}

test('questions stay with their conversation, and wait for each other', async () => {
  const { first, second, talk, supplement, ask, shown } = openPage()
  talk.conversation = second
  ask('预算？')
  expect(shown()).toBe(false)
  talk.conversation = first
  ask('期限？')
  ask('预算？')
  expect(shown()).toBe('预算？')

  vi.mocked(saveLongConversation).mockResolvedValueOnce('')
  supplement.submit([{ question: '预算？', value: '十万' }], 1)
  talk.conversation = second
  await vi.advanceTimersByTimeAsync(0)
  expect(saveLongConversation).toHaveBeenCalledWith(expect.objectContaining({ memoryId: '1' }))
  // What is paid for now is asked for with them.
  expect([first.messages, second.messages]).toMatchObject([
    [{ parts: [{ kind: 'answer' }, { kind: 'questions' }] }, { role: 'user', sent: { text: expect.stringContaining('十万') } }],
    [],
  ])
  talk.conversation = first
  expect(shown()).toBe('期限？')
  supplement.close()
  expect(shown()).toBe(false)
  // Below the answer there is a way back to them.
  openQuestions(first.messages[0]!.parts[1] as Part<'questions'>, first)
  expect(shown()).toBe('预算？')
})

test('neither a new task nor another conversation waits for answers that are lost', async () => {
  const { first, second, talk, supplement, ask } = openPage()
  ask('预算？')
  vi.mocked(saveLongConversation).mockReturnValueOnce(new Promise(() => {}))
  supplement.submit([{ question: '预算？', value: '十万' }], 1)
  const data = { id: '9', memoryId: '1', status: 0, name: '报告' }
  supplement.pushes[TASK]!({ type: TASK, data, frame: data, turn: first.lastTurn }, first)
  await vi.advanceTimersByTimeAsync(1000)
  expect(first.messages).toHaveLength(1)
  await vi.advanceTimersByTimeAsync(2000)
  expect(first.messages).toMatchObject([{}, { parts: [{ kind: 'task' }] }])

  talk.conversation = second
  ask('期限？', second)
  supplement.submit([{ question: '期限？', value: '三天' }], 1)
  expect(saveLongConversation).toHaveBeenLastCalledWith(expect.objectContaining({ memoryId: '2' }))
})
