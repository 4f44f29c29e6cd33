import { expect, test, vi } from 'vitest'
import { AgentRefusal } from '@/realtime/agentFrames'
import { type AnswerCallbacks, streamAgentChat } from '@/realtime/streamAgentChat'
import { createConversation } from './conversation'
import { startTurn } from './turn'

vi.mock('@/realtime/streamAgentChat', () => ({ streamAgentChat: vi.fn() }))

test('an agent that falls silent is given up after two minutes; what had come stays, to be completed later', () => {
  vi.useFakeTimers()
  const connection = { cancelActiveTurn: vi.fn() }
  const close = vi.fn()
  let tell: AnswerCallbacks
  vi.mocked(streamAgentChat).mockImplementation((_, callbacks) => {
    tell = callbacks
    return { connection, close } as never
  })
  const conversation = createConversation('7')
  const words = () => conversation.messages.map(({ parts }) => parts[0]).map(part => (part && 'text' in part ? part.text : ''))

  startTurn(conversation, { text: '?', prompt: { memoryId: '9999', type: 'secretary' } }, {})
  expect(vi.mocked(streamAgentChat).mock.lastCall![0]).toMatchObject({ memoryId: '9999', type: 'secretary', userMessage: '?' })
  for (const piece of ['答', '案']) {
    vi.advanceTimersByTime(119_999)
    tell!.onChunkReceived!(piece)
  }
  expect(conversation.activities.size).toBe(1)
  vi.advanceTimersByTime(120_000)
  expect([conversation.activities.size, !!conversation.missing]).toEqual([0, true])
  expect(conversation.messages.at(-1)).toMatchObject({ parts: [{ resultContent: '答案' }], state: 'done' })

  startTurn(conversation, { text: '?' }, {})
  vi.advanceTimersByTime(120_000)
  expect(words().at(-1)).toBe('请求超时，请检查网络连接后重试。')
  expect([connection.cancelActiveTurn.mock.calls.length, close.mock.calls.length]).toEqual([1, 2])

  startTurn(conversation, { text: '?' }, {})
  tell!.onFail!(new AgentRefusal('提问过于频繁', ''))
  expect(words().at(-1)).toBe('提问过于频繁')
  vi.useRealTimers()
})
