import { beforeEach, expect, test, vi } from 'vitest'
import { splitThinkResult } from '@/features/answers/answerText'
import { createConversation } from './conversation'
import { COMMON_PUSHES } from './pushes'
import { TASK_PUSHES } from './tasks'
import { turnOfPush } from './turnOfPush'
import type { Conversation, NewQuestion, Turn } from './types'

let conversation: Conversation
const user: NewQuestion = { parts: [{ kind: 'text', text: '?' }] }

beforeEach(() => {
  conversation = createConversation('7')
})

const push = (type: number, data: unknown, frame = {}) =>
  ({ ...COMMON_PUSHES, ...TASK_PUSHES })[type]!(
    { type, data, frame: { type, data, ...frame }, turn: conversation.lastTurn },
    conversation,
  )
const picture = (name: string) => `https://a.example/${name}.png`
const kinds = () => conversation.messages.map(({ parts }) => parts.map(({ kind }) => kind).join('+'))

test('a picture is shown once, wherever it comes from', () => {
  conversation.addTurn(user)
  push(50, `${picture('a')},${picture('b')}`)
  push(50, [picture('a')])
  push(19, { images: [[picture('b'), picture('c')]], keywords: ['铝'] })
  push(19, { images: [picture('c')] })
  push(51, ['https://a.example/a.mp4'])
  push(51, 'https://a.example/a.mp4')
  expect(kinds()).toEqual(['text', 'pictures', 'pictures', 'video'])
  expect(conversation.messages[2]!.parts).toMatchObject([{ images: [picture('c')], keywords: ['铝'] }])
})

test('pictures and items that belong to an answer stand under it, each once', () => {
  const text = `见 ![图](${picture('a')}) 和 <img src="${picture('b')}">`
  conversation.lastTurn.add({ parts: [{ kind: 'answer', ...splitThinkResult(text) }] })
  push(19, { images: [picture('a'), picture('b'), picture('c')], keywords: ['铝'] })
  push(19, { images: [picture('d')], keywords: ['铝', '铜'] })
  push(7, [{ id: 1 }])
  push(7, [{ id: 2 }])
  expect(conversation.messages[0]!.parts).toMatchObject([
    { kind: 'answer' },
    { images: [picture('c'), picture('d')], keywords: ['铝', '铜'] },
    { items: [{ id: 2 }] },
  ])
})

test('words of the same push are a welcome, which only an empty conversation gets', () => {
  vi.useFakeTimers()
  const welcome = () => conversation.messages[0]!
  push(50, '您好')
  push(50, '您好，林知夏')
  push(50, '您好')
  push(50, '。 ')
  push(50, ['\n\n', 'What next?'])
  expect([welcome().parts, welcome().state]).toMatchObject([[{ resultContent: '您好，林知夏。 \n\nWhat next?' }], 'streaming'])
  vi.advanceTimersByTime(800)
  expect(welcome().state).toBe('done')
  conversation.addTurn(user)
  push(50, '太晚了')
  expect(conversation.messages).toHaveLength(2)
  vi.useRealTimers()
})

test('a task has one card, in its own conversation, from its beginning to its result', () => {
  conversation.addTurn(user)
  const card = () => conversation.messages.flatMap(({ parts }) => parts).find(part => part.kind === 'task')?.task
  push(15, { id: 1, memoryId: '7', status: 0, progress: 10 })
  push(16, { id: 1, memoryId: '8', status: 0 })
  expect(card()).toBeUndefined()

  push(16, { id: 1, memoryId: '7', name: '计划书', type: 3, status: 0 })
  push(15, { id: 1, progress: 40 })
  // The app passes news on with the push's number as type.
  push(15, { id: 1, progress: 80, type: 15, kind: 3 })
  push(16, { id: 1, memoryId: '7', status: 0 })
  expect(card()).toMatchObject({ name: '计划书', progress: '80', type: '3' })
  push(17, { id: 1, status: 1, fileUrl: '/a.pdf' })
  push(15, { id: 1, status: 0, progress: 90 })
  expect(card()).toMatchObject({ status: 1, progress: '100', fileUrl: '/a.pdf' })
  expect(kinds()).toEqual(['text', 'task'])
})

test('suggestions follow the newest words, cards the newest answer', () => {
  push(18, [' 继续 ', '', 7])
  expect(conversation.suggestions).toEqual(['继续', '7'])
  push(18, null)
  expect(conversation.suggestions).toEqual([])
  const [older] = conversation.turns

  conversation.lastTurn.add({ parts: [{ kind: 'text', text: '旧' }] })
  conversation.addTurn(user)
  push(7, [{ id: 3101 }])
  expect(kinds()).toEqual(['text', 'text', 'items'])
  COMMON_PUSHES[18]!({ type: 18, data: ['旧的'], frame: {}, turn: older! }, conversation)
  expect(conversation.suggestions).toEqual([])
})

const [suggestions, quota] = [18, 14]
test.each<[string, number, Partial<Turn>, Partial<Turn>, 'first' | 'second']>([
  ['the answer before, which has just ended', suggestions, { endedAt: 9000 }, { begunAt: 9500 }, 'first'],
  ['the last question, once that has a word', suggestions, { endedAt: 9000 }, { begunAt: 9500, begins: '好的' }, 'second'],
  ['an answer that went on beside the last', suggestions, { endedAt: 9000 }, { begunAt: 8000, begins: '好的' }, 'first'],
  ['the last question, long after the answer before', suggestions, { endedAt: 5000 }, { begunAt: 9500 }, 'second'],
  ['the question that was the last when it came', suggestions, {}, { begunAt: 10_001 }, 'first'],
  ['the answer that the quota has stopped', quota, { endedAt: 9000 }, { begunAt: 9500 }, 'second'],
])('what is not stored belongs to %s', (_, type, first, second, home) => {
  const turns = [first, second].map(known => Object.assign(conversation.addTurn(user), known))
  expect(turnOfPush({ type, data: [], cameAt: 10_000 }, conversation, [], {})).toBe(turns[home === 'first' ? 0 : 1])
})
