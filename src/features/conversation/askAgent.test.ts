import { expect, test, vi } from 'vitest'
import { type AnswerCallbacks, streamAgentChat } from '@/realtime/streamAgentChat'
import { createConversation } from './conversation'
import { startTurn } from './turn'

vi.mock('@/realtime/streamAgentChat', () => ({ streamAgentChat: vi.fn() }))

test('a silent agent is given up after two minutes, one that has begun may take its time', () => {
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

  startTurn(conversation, { text: '?' }, { prompt: () => ({ memoryId: '9999', type: 'secretary' }) })
  expect(vi.mocked(streamAgentChat).mock.lastCall![0]).toMatchObject({ memoryId: '9999', type: 'secretary', userMessage: '?' })
  vi.advanceTimersByTime(119_999)
  tell!.onChunkReceived!('答')
  vi.advanceTimersByTime(600_000)
  expect(conversation.activities.size).toBe(1)
  tell!.onComplete!({ fromChunkEnd: true })

  startTurn(conversation, { text: '?' }, {})
  vi.advanceTimersByTime(120_000)
  expect(words().at(-1)).toBe('请求超时，请检查网络连接后重试。')
  expect([connection.cancelActiveTurn.mock.calls.length, close.mock.calls.length]).toEqual([1, 1])
  vi.useRealTimers()
})
