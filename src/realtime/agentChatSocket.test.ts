import { beforeEach, expect, test, vi } from 'vitest'
import { storage } from '@/platform/storage'
import { AgentChatSocket } from './agentChatSocket'
import { FakeSocket } from './fakeSocket'

vi.mock('@/platform/socket', async original => ({
  ...(await original<object>()),
  openSocket: (options: ConstructorParameters<typeof FakeSocket>[0]) => new FakeSocket(options),
}))

let channel: AgentChatSocket
let told: unknown[]

function connect(): void {
  channel = new AgentChatSocket('7')
  told = []
  channel.on('MESSAGE_CHUNK', ({ content }) => void told.push(content))
  channel.on('MESSAGE_COMPLETE', () => void told.push('complete'))
  channel.on('error', error => void told.push(error.message))
  channel.connect()
  FakeSocket.latest.open()
}

beforeEach(() => {
  vi.useFakeTimers()
  localStorage.clear()
  connect()
})

const ask = (requestId: string) => channel.sendMessage({ userMessage: '?', memoryId: 'm', requestId })

let count = 0
/** The service says something of turn "t1", which answers request "r1", and so on. */
const tell = (turn: string, eventType: string, payload?: unknown, eventId = `1-${++count}`) => {
  FakeSocket.latest.receive({ protocolVersion: 2, eventType, eventId, turnId: `t${turn}`, requestId: `r${turn}`, payload })
  return eventId
}

function reopen(code?: number): void {
  FakeSocket.latest.end(code)
  vi.advanceTimersByTime(1000)
  FakeSocket.latest.open()
  told = []
}

/** What the phone sent on the current connection, without its acknowledgements. */
const sent = () =>
  FakeSocket.latest.sent
    .filter(({ command }) => command !== 'ACK')
    .map(({ command, requestId, turnId }) => `${command} ${turnId ?? requestId}`)

const lastAck = () => FakeSocket.latest.sent.findLast(({ command }) => command === 'ACK')?.lastAckEventId

test('an answer comes piece by piece, and its end ends the turn', () => {
  ask('r1')
  tell('1', 'TURN_STARTED')
  tell('1', 'output', 'a')
  tell('1', 'OUTPUT', 'b')
  expect(tell('1', 'END')).toBe(lastAck())
  expect(told).toEqual(['a', 'b', 'complete'])
  FakeSocket.latest.end(1000)
  vi.runAllTimers()
  expect(channel.getConnectionState()).toBe('DISCONNECTED')
})

test.each<[string, () => void, string[]]>([
  ['an unanswered question is sent again under its own name', () => undefined, ['START r1']],
  ['a turn that has begun is resumed', () => void tell('1', 'TURN_STARTED'), ['RESUME t1']],
  ['a stopped question is stopped again, not asked again', () => void channel.cancelActiveTurn(), ['CANCEL r1']],
  ['a question that was given up is forgotten', () => channel.forgetTurn(), []],
])('after a break, %s', (_, before, after) => {
  ask('r1')
  before()
  reopen()
  expect(sent()).toEqual(after)
})

test('the server closing normally in the middle of a turn is a break too', () => {
  ask('r1')
  reopen(1000)
  expect(sent()).toEqual(['START r1'])
})

test('what was taken before the break comes again unheard; what was refused comes again and holds back the rest', () => {
  ask('r1')
  tell('1', 'TURN_STARTED')
  const first = tell('1', 'OUTPUT', 'a')
  const refuse = () => false
  channel.on('MESSAGE_CHUNK', refuse)
  const second = tell('1', 'OUTPUT', 'b')
  const third = tell('1', 'OUTPUT', 'c')
  expect([told, lastAck()]).toEqual([['a', 'b'], first])

  channel.off('MESSAGE_CHUNK', refuse)
  reopen()
  expect(FakeSocket.latest.sent[0]).toMatchObject({ command: 'RESUME', lastAckEventId: first })
  tell('1', 'OUTPUT', 'a', first)
  tell('1', 'OUTPUT', 'b', second)
  tell('1', 'OUTPUT', 'c', third)
  expect([told, lastAck()]).toEqual([['b', 'c'], third])
})

test('stop and ask at once: only the new question gets an answer, whatever still comes of the old one', () => {
  ask('r1')
  channel.cancelActiveTurn({ closeAfter: true })
  ask('r2')
  tell('1', 'TURN_STARTED')
  tell('1', 'OUTPUT', 'old')
  expect(tell('1', 'CANCELLED')).toBe(lastAck())
  reopen()
  expect(sent()).toEqual(['START r2'])
  tell('2', 'TURN_STARTED')
  tell('1', 'OUTPUT', 'old')
  tell('2', 'OUTPUT', 'new')
  expect(told).toEqual(['new'])
})

test('stopping may close the channel once the service has confirmed it', () => {
  ask('r1')
  tell('1', 'TURN_STARTED')
  channel.cancelActiveTurn({ closeAfter: true })
  expect(channel.isConnected).toBe(true)
  tell('1', 'CANCELLED')
  expect(channel.isConnected).toBe(false)
})

test('after a restart of the app the turn goes on where it was', () => {
  ask('r1')
  tell('1', 'TURN_STARTED')
  const taken = tell('1', 'OUTPUT', 'a')
  connect()
  expect(FakeSocket.latest.sent).toMatchObject([{ command: 'RESUME', turnId: 't1', memoryId: 'm', lastAckEventId: taken }])
})

test('a full store costs no piece of the answer', () => {
  ask('r1')
  tell('1', 'TURN_STARTED')
  const full = vi.spyOn(storage, 'set').mockReturnValue(false)
  tell('1', 'OUTPUT', 'a')
  tell('1', 'OUTPUT', 'b')
  tell('1', 'END')
  full.mockRestore()
  expect(told).toEqual(['a', 'b', 'complete'])
})

test.each([
  ['ERROR_PROTOCOL', { message: '额度不足' }, '额度不足'],
  ['ERROR_PROTOCOL', undefined, 'Agent 协议处理失败'],
  ['CONTROL_ERROR', undefined, '任务控制失败'],
])('%s %j tells the user "%s"', (eventType, payload, message) => {
  ask('r1')
  tell('1', 'TURN_STARTED')
  tell('1', eventType, payload)
  expect(told).toEqual([message])
})

test('text that belongs to no turn is handed on as it is', () => {
  for (const text of ['你好', '{"protocolVersion":1}']) FakeSocket.latest.receive(text)
  expect(told).toEqual(['你好', '{"protocolVersion":1}'])
})
