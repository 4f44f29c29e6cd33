import { nextTick } from 'vue'
import { beforeEach, expect, test, vi } from 'vitest'
import { createConversation } from './conversation'
import { whenIdle } from './livingConversations'
import { rebuildMessagesFromHistory } from './stored/storedMessages'
import { startTurn } from './turn'
import type { AnswerSink, Conversation, TurnRules } from './types'

let conversation: Conversation
let sink: AnswerSink
const stopAnswering = vi.fn()

beforeEach(() => {
  conversation = createConversation('7')
  conversation.addTurn({ parts: [{ kind: 'text', text: '?' }] })
  stopAnswering.mockReset()
})

/** Asks; the test answers through `sink`. */
function ask(rules: TurnRules = {}) {
  const answer: TurnRules['answer'] = (_, given) => {
    sink = given
    return stopAnswering
  }
  return startTurn(conversation, { text: '?' }, { ...rules, answer })
}

/** What the newest message shows, part by part. */
const shown = () =>
  conversation.messages
    .at(-1)!
    .parts.map(part => (part.kind === 'answer' ? `${part.thinkContent}|${part.resultContent}` : 'text' in part ? part.text : ''))

test('an answer is waited for, grows and is whole, and only then something else can be asked', () => {
  const message = ask({ isDeepThinking: () => true })
  expect(message.state).toBe('waiting')
  sink.write('quorvane_')
  expect(message.state).toBe('waiting')
  sink.write('think想quorvane_result答')
  expect([message.state, shown()]).toEqual(['streaming', ['想|答']])
  expect([...conversation.activities].map(({ refusal }) => refusal)).toEqual(['AI正在回复中，请稍后发送'])
  sink.end()
  sink.write('迟到')
  expect([message.state, shown(), conversation.activities.size]).toEqual(['done', ['想|答'], 0])
})

test.each([
  ['replaces what had come', false, ['出错了']],
  ['stands below what had come', true, ['|一半', '出错了']],
])('a failure %s', (_, keepsText, parts) => {
  ask({ keepsText: () => keepsText })
  sink.write('一半')
  sink.fail('出错了')
  sink.end()
  expect(shown()).toEqual(parts)
})

test('a failed answer can be asked for again where it stands, and holds its card below its text', () => {
  const { id } = ask()
  sink.fail('出错了')
  const later = conversation.lastTurn.add({ parts: [{ kind: 'text', text: '后来' }] })
  const [notice] = conversation.find(id)!.parts
  if (notice?.kind === 'notice') notice.retry!()
  sink.add({ kind: 'video', url: 'a' })
  sink.write('好了')
  sink.end()
  sink.add({ kind: 'video', url: 'b' })
  expect(conversation.messages.map(({ parts }) => parts.map(({ kind }) => kind))).toEqual([
    ['text'],
    ['answer', 'video'],
    ['text'],
  ])
  expect(conversation.messages.at(-1)).toBe(later)
})

test('a stopped answer stays as it is, and one that never began leaves nothing behind', () => {
  ask()
  sink.write('一半')
  for (const { stop } of conversation.activities) stop?.()
  sink.fail('太晚')
  expect([shown(), stopAnswering.mock.calls]).toEqual([['|一半'], [[false]]])

  ask()
  for (const { stop } of conversation.activities) stop?.({ leaveRunning: true })
  expect(conversation.messages).toHaveLength(2)
  expect(stopAnswering).toHaveBeenLastCalledWith(true)
})

test('who stops an answer that took the place of something, as of the card that paid for it, can ask for it again', () => {
  const card = conversation.lastTurn.add({ parts: [{ kind: 'text', text: '2 金豆' }] })
  startTurn(conversation, { text: '?' }, { answer: () => stopAnswering }, card)
  for (const { stop } of conversation.activities) stop?.()
  expect(conversation.messages.at(-1)!.parts).toEqual([{ kind: 'notice', text: '已停止生成', retry: expect.any(Function) }])
})

test('an answer finds its message, whatever comes or goes around it', () => {
  const message = ask()
  const [question] = conversation.messages
  conversation.lastTurn.add({ parts: [{ kind: 'text', text: '之前' }] }, 0)
  conversation.lastTurn.add({ parts: [{ kind: 'text', text: '之后' }] })
  conversation.remove(question!)
  sink.write('答')
  expect(conversation.find(message.id)).toMatchObject({ parts: [{ resultContent: '答' }] })
  conversation.replace(message, { parts: [{ kind: 'text', text: '卡片' }] })
  sink.write('案')
  expect(conversation.messages.map(({ parts }) => parts)).toMatchObject([
    [{ text: '之前' }],
    [{ text: '卡片' }],
    [{ text: '之后' }],
  ])
})

test('what has to wait for the answer comes after it, or after half a minute', async () => {
  vi.useFakeTimers()
  const told: string[] = []
  const tell = (word: string) => () => void told.push(word)
  whenIdle(conversation, tell('at once'))
  ask()
  whenIdle(conversation, tell('after the answer'))
  sink.end()
  await nextTick()
  ask()
  whenIdle(conversation, tell('after all'))
  vi.advanceTimersByTime(29_999)
  expect(told).toEqual(['at once', 'after the answer'])
  vi.advanceTimersByTime(1)
  expect(told.at(-1)).toBe('after all')
  vi.useRealTimers()
})

test('an answer that nobody follows any more is completed by what the server has stored', () => {
  ask()
  sink.write('一半')
  sink.detach()
  expect([conversation.turns[1]!.state, conversation.activities.size]).toEqual(['unheard', 0])
  const [question] = conversation.messages
  const stored = rebuildMessagesFromHistory(
    [
      { role: 'USER', content: '?' },
      { role: 'AI', content: '全部' },
    ],
    {},
  )
  conversation.sync(stored)
  expect(shown()).toEqual(['|全部'])
  expect(conversation.messages[0]).toBe(question)
})

test('half an answer that the service has stored takes the place of no failure, and the whole one does', () => {
  ask()
  sink.write('一半')
  sink.fail('出错了', true)
  const stores = (content: string) =>
    conversation.sync(
      rebuildMessagesFromHistory(
        [
          { role: 'USER', content: '?' },
          { role: 'AI', content },
        ],
        {},
      ),
    )
  stores('一半')
  expect(shown()).toEqual(['出错了'])
  stores('一半和另一半')
  expect(shown()).toEqual(['|一半和另一半'])
})

test('what is stored as it was streamed is no change, and messages of another run are numbered anew', () => {
  ask({ isDeepThinking: () => true })
  sink.write('quorvane_think想quorvane_result答')
  sink.end()
  const before = [...conversation.messages]
  conversation.sync(
    rebuildMessagesFromHistory(
      [
        { role: 'USER', content: '?' },
        { role: 'AI', type: 1, think: '想', content: '答' },
      ],
      {},
    ),
  )
  expect(conversation.messages).toEqual(before)
  expect(conversation.messages[1]).toBe(before[1])

  const saved = JSON.parse(JSON.stringify([...before, { role: 'ai', parts: [] }]))
  const restored = createConversation('7', saved)
  expect(restored.messages).toHaveLength(2)
  expect(restored.messages.some(({ id }) => conversation.find(id))).toBe(false)
})
