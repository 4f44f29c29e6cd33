import { beforeEach, expect, test, vi } from 'vitest'
import { clearSessionState } from '@/core/sessionLife'
import { storage } from '@/platform/storage'
import { getAgentChatSocket } from './channels'
import { FakeSocket } from './fakeSocket'
import { streamAgentChat } from './streamAgentChat'

vi.mock('@/platform/socket', async original => ({
  ...(await original<object>()),
  openSocket: (options: ConstructorParameters<typeof FakeSocket>[0]) => new FakeSocket(options),
}))

beforeEach(() => {
  vi.useFakeTimers()
  clearSessionState()
  storage.set('authToken', 'token')
  storage.set('clientInfo', { clientAccountId: 7 })
  FakeSocket.all.length = 0
})

function ask(userMessage = '?') {
  const told: unknown[] = []
  const answer = streamAgentChat(
    { userMessage },
    {
      onChunkReceived: text => told.push(text),
      onComplete: end => told.push('fromChunkEnd' in end ? 'complete by mark' : 'complete'),
      onFail: () => told.push('failed'),
      onReplaced: () => told.push('replaced'),
    },
  )
  return { told, ...answer }
}

let count = 0
const tell = (eventType: string, payload?: unknown) =>
  FakeSocket.latest.receive({ protocolVersion: 2, eventType, eventId: `1-${++count}`, turnId: 't', payload })

const questions = () => FakeSocket.all.flatMap(({ sent }) => sent.filter(({ command }) => command === 'START')).length

test.each<[string[], unknown[]]>([
  [
    ['a', '[end]'],
    ['a', 'complete'],
  ],
  [
    ['the ', 'end', ' of'],
    ['the ', 'end', ' of', 'complete'],
  ],
  [['a'], ['a', 'complete']],
  [[null, 'a'] as never, ['', 'a', 'complete']],
])('the pieces %j of a turn are reported as %j', (pieces, reported) => {
  const { told } = ask()
  FakeSocket.latest.open()
  tell('TURN_STARTED')
  for (const piece of pieces) tell('OUTPUT', piece)
  tell('END')
  tell('OUTPUT', 'late')
  expect(told).toEqual(reported)
  expect(FakeSocket.latest.sent.at(-1)).toMatchObject({ command: 'ACK', lastAckEventId: `1-${count}` })
})

test('text that belongs to no turn ends with its mark, and nothing is left to ask again', () => {
  const { told } = ask()
  FakeSocket.latest.open()
  for (const text of ['你好', '[end]']) FakeSocket.latest.receive(text)
  expect(told).toEqual(['你好', 'complete by mark'])
  FakeSocket.latest.end()
  vi.advanceTimersByTime(1000)
  FakeSocket.latest.open()
  expect(questions()).toBe(1)
})

test('a question that was stopped before the service was reached is never asked', () => {
  ask().connection.cancelActiveTurn({ closeAfter: true })
  FakeSocket.latest.open()
  expect(questions()).toBe(0)
})

test('a question that was reported as failed is never asked', () => {
  const { told } = ask()
  for (let i = 0; i < 11; i++) {
    FakeSocket.latest.end()
    vi.advanceTimersToNextTimer()
  }
  expect(told).toEqual(['failed'])
  FakeSocket.latest.open()
  expect(questions()).toBe(0)
})

test('of two questions only the latest is reported, and a waiting one is not asked any more', () => {
  const first = ask('1')
  FakeSocket.latest.open()
  FakeSocket.latest.end()
  const second = ask('2')
  FakeSocket.latest.open()
  expect(FakeSocket.latest.sent.map(({ userMessage }) => userMessage)).toEqual(['2'])
  tell('TURN_STARTED')
  tell('OUTPUT', 'a')
  expect([first.told, second.told]).toEqual([['replaced'], ['a']])

  // A page that speaks for the client record gets another channel, and this one closes.
  getAgentChatSocket('client')
  expect(second.told).toEqual(['a', 'replaced'])
})

test('what still comes of an answer is overheard though another question has taken its channel', () => {
  const onOverheard = vi.fn()
  streamAgentChat({ userMessage: '1' }, { onOverheard })
  FakeSocket.latest.open()
  tell('TURN_STARTED')
  tell('OUTPUT', '好')
  const { told } = ask('2')
  const repeated = `1-${count}`
  FakeSocket.latest.receive({ protocolVersion: 2, eventType: 'OUTPUT', eventId: repeated, turnId: 't', payload: '好' })
  const tellOther = (eventType: string) =>
    FakeSocket.latest.receive({ protocolVersion: 2, eventType, eventId: `1-${++count}`, turnId: 'other' })
  tellOther('TURN_STARTED')
  tell('OUTPUT', 'a')
  tell('END')
  tellOther('END')
  tell('OUTPUT', 'b')
  expect([onOverheard.mock.calls, told]).toEqual([[['a'], [undefined]], ['complete']])
})

test('a question that still waits for the line has failed when another takes its place', () => {
  const { told } = ask('1')
  ask('2')
  expect(told).toEqual(['failed'])
})

test('signed out, nothing is asked of the service', async () => {
  clearSessionState()
  const { told } = ask()
  await vi.advanceTimersByTimeAsync(0)
  expect([told, FakeSocket.all]).toEqual([['failed'], []])
})
