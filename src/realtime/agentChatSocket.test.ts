import { beforeEach, expect, test, vi } from 'vitest'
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
  channel.on('lost', reason => void told.push(`lost ${reason}`))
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

test('a question that was stopped without a connection is cancelled later, also when another one is asked', () => {
  ask('r1')
  FakeSocket.latest.end()
  expect(channel.cancelActiveTurn({ closeAfter: true })).toBe(false)
  channel.connect({ onOpen: () => ask('r2') })
  FakeSocket.latest.open()
  expect(sent()).toEqual(['CANCEL r1', 'START r2'])
  tell('1', 'CANCELLED')
  expect(channel.isConnected).toBe(true)
})

const refuse = (turnId?: string) =>
  FakeSocket.latest.receive({ protocolVersion: 2, eventType: 'CONTROL_ERROR', turnId, payload: '任务不存在' })

test.each<[string, () => void, unknown[]]>([
  ['asked', () => undefined, ['任务不存在']],
  ['answered', () => tell('1', 'TURN_STARTED'), ['lost 任务不存在']],
  ['stopped elsewhere', () => (tell('1', 'TURN_STARTED'), tell('1', 'CANCELLED')), ['lost undefined']],
  ['stopped just when it ended', () => (channel.cancelActiveTurn(), ask('r2')), []],
])('a question that the service knows no more when it was %s ends with %j', (_, before, outcome) => {
  ask('r1')
  before()
  refuse()
  expect(told).toEqual(outcome)
  reopen()
  expect(sent()).toEqual(outcome.length ? [] : ['START r2'])
})

test('a stop that came too late ends no other answer, however often the service says so', () => {
  ask('r1')
  tell('1', 'TURN_STARTED')
  channel.cancelActiveTurn()
  ask('r2')
  for (let i = 0; i < 2; i++) refuse('t1')
  tell('2', 'TURN_STARTED')
  refuse('t1')
  tell('2', 'OUTPUT', 'new')
  expect(told).toEqual(['new'])
})

test('a break cuts an answer of mere text for good', () => {
  ask('r1')
  FakeSocket.latest.receive('一半')
  FakeSocket.latest.end()
  vi.advanceTimersByTime(1000)
  FakeSocket.latest.open()
  expect([told[0], told.at(-1), sent()]).toEqual(['一半', 'lost undefined', []])
})

test.each([
  ['ERROR_PROTOCOL', { message: '额度不足' }, '额度不足'],
  ['ERROR_PROTOCOL', undefined, 'Agent 协议处理失败'],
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
