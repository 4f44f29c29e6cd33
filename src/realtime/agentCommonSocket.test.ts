import { beforeEach, expect, test, vi } from 'vitest'
import { AgentCommonSocket } from './agentCommonSocket'
import { FakeSocket } from './fakeSocket'

vi.mock('@/platform/socket', async original => ({
  ...(await original<object>()),
  openSocket: (options: ConstructorParameters<typeof FakeSocket>[0]) => new FakeSocket(options),
}))
vi.stubGlobal('reportError', vi.fn())

beforeEach(() => {
  vi.useFakeTimers()
  localStorage.clear()
})

function connect(): AgentCommonSocket {
  const channel = new AgentCommonSocket('7', '1')
  channel.connect()
  FakeSocket.latest.open()
  return channel
}

const push = (eventId: string) => FakeSocket.latest.receive({ protocolVersion: 2, eventId, type: 18, data: eventId })
const settle = () => vi.advanceTimersByTimeAsync(0)
const sent = () => FakeSocket.latest.sent.map(({ command, lastAckEventId }) => `${command} ${lastAckEventId}`)

test.each<[string, (channel: AgentCommonSocket, refuse: () => unknown) => unknown]>([
  ['a listener that throws', (channel, refuse) => channel.on('message', refuse)],
  ['a listener whose promise breaks', (channel, refuse) => channel.on('message', async () => refuse())],
  ['nobody listening', () => undefined],
])('%s leaves a frame to come again, and newer ones wait for it', async (_, refuseBy) => {
  const channel = connect()
  const taken: unknown[] = []
  const listen = () => channel.on('message', ({ data }) => taken.push(data))
  const stop = listen()
  push('5-9')
  await settle()
  stop()

  let refuses = true
  refuseBy(channel, () => {
    if (refuses) throw new Error('not now')
  })
  push('5-10')
  push('6-0')
  await settle()
  expect(sent()).toEqual(['RESUME null', 'ACK 5-9'])

  refuses = false
  listen()
  FakeSocket.latest.end()
  await vi.advanceTimersByTimeAsync(1000)
  FakeSocket.latest.open()
  for (const eventId of ['5-9', '5-10', '6-0']) push(eventId)
  await settle()
  expect(sent()).toEqual(['RESUME 5-9', 'ACK 5-9', 'ACK 5-10', 'ACK 6-0'])
  expect(taken).toEqual(['5-9', '5-10', '6-0'])

  // The app starts again.
  connect()
  expect(sent()).toEqual(['RESUME 6-0'])
})

test('a frame waits for the listeners of the one before; a plain one does not', async () => {
  const channel = connect()
  const seen: unknown[] = []
  channel.on('message', async ({ eventId, type }) => {
    seen.push(eventId ?? type)
    await new Promise(resolve => setTimeout(resolve, 100))
  })
  push('1-1')
  push('1-2')
  await settle()
  FakeSocket.latest.receive({ type: 49 })
  await vi.advanceTimersByTimeAsync(100)
  expect(seen).toEqual(['1-1', 49, '1-2'])
})

test.each<[string[], unknown[]]>([
  [['data:{"type":2}'], [{ type: 2 }]],
  [[' data:{"type":2}'], [{ raw: ' data:{"type":2}' }]],
  [
    ['{"type":2,"da', 'ta":{"a":1}', '}', '{"type":3}'],
    [{ type: 2, data: { a: 1 } }, { type: 3 }],
  ],
  [['{"data":{"a":1}', ',"type":2}'], [{ type: 2, data: { a: 1 } }]],
  [['data:{"ty', 'pe":2}'], [{ type: 2 }]],
  [
    ['{"type":2,"da', '{"type":3}', '{"type":4}'],
    [{ type: 3 }, { type: 4 }],
  ],
  [['', 'pong'], [{ raw: 'pong' }]],
])('the texts %j are read as %j', (texts, frames) => {
  const seen: unknown[] = []
  connect().on('message', frame => seen.push(frame))
  for (const text of texts) FakeSocket.latest.receive(text)
  expect(seen).toEqual(frames)
})

test('a normal close is the end until somebody connects again', () => {
  const channel = connect()
  FakeSocket.latest.end(1000)
  vi.runAllTimers()
  expect(channel.isActive).toBe(false)
  channel.connect()
  expect(channel.isActive).toBe(true)
})
