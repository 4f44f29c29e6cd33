import { beforeEach, expect, test, vi } from 'vitest'
import { getConversationHistorySession, getConversationLogList } from '@/api/conversations'
import { storage } from '@/platform/storage'
import { AgentProtocolError, AgentRefusal } from '@/realtime/agentFrames'
import { type AnswerCallbacks, streamAgentChat } from '@/realtime/streamAgentChat'
import { createConversation } from './conversation'
import { endAwaited } from './pushes'
import { keptTurns } from './stored/keptTurns'
import { startTurn } from './turn'
import type { Conversation } from './types'

vi.mock('@/realtime/streamAgentChat', () => ({ streamAgentChat: vi.fn() }))
vi.mock('@/api/conversations', async original => ({
  ...(await original<object>()),
  getConversationHistorySession: vi.fn(),
  getConversationLogList: vi.fn(async () => []),
}))

const connection = { cancelActiveTurn: vi.fn() }
const close = vi.fn()
let tell: AnswerCallbacks
let conversation: Conversation

beforeEach(() => {
  vi.useFakeTimers()
  vi.clearAllMocks()
  storage.remove('kept:unsentQuestions')
  vi.mocked(streamAgentChat).mockImplementation((_, callbacks) => {
    tell = callbacks
    return { connection, close } as never
  })
  vi.mocked(getConversationHistorySession).mockRejectedValue(new Error())
  conversation = createConversation('7')
})

const isUnheard = () => conversation.turns.at(-1)!.state === 'unheard'
const unsent = () => keptTurns().flatMap(({ state, asked }) => (state === 'unsent' ? asked.text : []))
const words = () => conversation.messages.map(({ parts }) => parts[0]).map(part => (part && 'text' in part ? part.text : ''))

function ask(text = '?') {
  conversation.addTurn({ parts: [{ kind: 'text', text }], sent: { text } })
  startTurn(conversation, { text, prompt: { type: 'secretary' } }, {})
}

function retry() {
  const notice = conversation.messages.flatMap(({ parts }) => parts).findLast(part => part.kind === 'notice')
  notice!.retry!()
  return vi.advanceTimersByTimeAsync(0)
}

const question = (content = '?') => ({ role: 'USER', content })
const answer = { role: 'AI', content: '答案' }
const offer = { role: 'AI', type: 13, data: '{"bizType":9}' }
const stores = (...contents: object[]) => {
  vi.mocked(getConversationLogList).mockResolvedValue([{ id: '1', memoryId: '7' }] as never)
  vi.mocked(getConversationHistorySession).mockResolvedValue({ contents, memoryId: '7', selectedType: 1 })
}
/** What the last question asked the service to delete. */
const deleted = () => vi.mocked(streamAgentChat).mock.lastCall![0].deleteLast

test('an agent that falls silent is given up after two minutes; what had come stays, to be completed later', async () => {
  ask()
  expect(vi.mocked(streamAgentChat).mock.lastCall![0]).toMatchObject({ memoryId: '7', type: 'secretary', userMessage: '?' })
  for (const piece of ['答', '案']) {
    vi.advanceTimersByTime(119_999)
    tell.onChunkReceived!(piece)
  }
  expect(conversation.activities.size).toBe(1)
  vi.advanceTimersByTime(120_000)
  expect([conversation.activities.size, isUnheard()]).toEqual([0, true])
  expect(conversation.messages.at(-1)).toMatchObject({ parts: [{ resultContent: '答案' }], state: 'done' })

  ask()
  await vi.advanceTimersByTimeAsync(120_000)
  expect(words().at(-1)).toBe('请求超时，请检查网络连接后重试。')
  expect([connection.cancelActiveTurn.mock.calls.length, close.mock.calls.length]).toEqual([1, 2])

  ask()
  tell.onFail!(new AgentRefusal('提问过于频繁', ''))
  expect(words().at(-1)).toBe('提问过于频繁')
})

test('an answer that the phone has slept through is looked for before the question is given up', async () => {
  ask()
  stores(question(), answer)
  await vi.advanceTimersByTimeAsync(120_000)
  expect([isUnheard(), words()]).toEqual([true, ['?']])
})

test('an answer that begins while the phone sleeps is still waited for', async () => {
  ask()
  stores(question())
  vi.setSystemTime(Date.now() + 60_000)
  await vi.advanceTimersByTimeAsync(120_000)
  tell.onChunkReceived!('答案')
  expect(conversation.messages.at(-1)).toMatchObject({ parts: [{ resultContent: '答案' }], state: 'streaming' })
})

test.each<[string, () => void, boolean | undefined]>([
  ['has it without an answer', () => stores(question()), true],
  ['has never got it', () => stores(question('earlier'), answer), false],
  ['cannot be asked', () => undefined, false],
  ['was asked something else since, on another phone', () => stores(question(), question('later'), answer), false],
  ['was asked the same since, on another phone', () => stores(question(), question(), answer), false],
  ['has only reminded the user since', () => stores(question(), { ...answer, messageSource: 'proactive' }), true],
  ['has answered it by now', () => stores(question(), answer), undefined],
  ['asks beans for it', () => stores(question(), { role: 'AI', type: 14, data: '{"bizType":3,"price":200}' }), undefined],
  [
    'has made since what was ordered before',
    () => stores(question('PPT'), offer, question(), { role: 'CUSTOM', fileTaskProgressVo: { id: 7, type: 0 } }),
    false,
  ],
  ['has answered it before the next question', () => stores(question(), answer, question('later')), undefined],
])('a question is asked again with care where the service %s', async (_, store, outcome) => {
  ask()
  await vi.advanceTimersByTimeAsync(120_000)
  vi.mocked(streamAgentChat).mockClear()
  store()
  await retry()
  if (outcome === undefined) expect([vi.mocked(streamAgentChat).mock.calls.length, isUnheard()]).toEqual([0, true])
  else expect(deleted()).toBe(outcome)
})

test('half an answer is no answer, however often the line fails meanwhile', async () => {
  ask()
  stores(question(), { ...answer, content: '答' })
  tell.onFail!(new AgentProtocolError('', ''))
  for (let i = 0; i < 2; i++) {
    await retry()
    expect(deleted()).toBe(true)
    await vi.advanceTimersByTimeAsync(120_000)
    expect(words().at(-1)).toContain('请求超时')
  }
  stores(question(), answer)
  await retry()
  expect([vi.mocked(streamAgentChat).mock.calls.length, isUnheard()]).toEqual([3, true])
})

test('the service goes on with an answer after the next question, as the phone overhears, but not with one that was stopped', () => {
  const end = (leaveRunning: boolean) => conversation.activities.forEach(({ stop }) => stop?.({ leaveRunning }))
  ask('first')
  tell.onChunkReceived!('先看')
  end(true)
  tell.onOverheard!('装机')
  expect(conversation.lastTurn).toMatchObject({ state: 'unheard', begins: '先看装机' })
  ask('second')
  tell.onChunkReceived!('交期')
  tell.onReplaced!()
  expect([isUnheard(), connection.cancelActiveTurn.mock.calls.length]).toEqual([true, 0])
  ask('third')
  tell.onChunkReceived!('好的')
  end(false)
  expect([isUnheard(), connection.cancelActiveTurn.mock.calls.length]).toEqual([false, 1])
})

test('only a sign of the very question shows that it has arrived', () => {
  ask('overtaken')
  tell.onReplaced!()
  ask('failed')
  tell.onFail!(new Error())
  ask('answered')
  tell.onChunkReceived!('a')
  ask('stopped')
  tell.onStarted!()
  for (const { stop } of conversation.activities) stop?.()
  ask('swallowed')
  for (const { stop } of conversation.activities) stop?.()
  expect(unsent()).toEqual(['overtaken', 'failed', 'swallowed'])
})

test('a question has been heard when something else comes in place of its answer, such as a price', () => {
  ask()
  expect(unsent()).toEqual(['?'])
  endAwaited(conversation, conversation.lastTurn)
  expect(unsent()).toEqual([])
})
