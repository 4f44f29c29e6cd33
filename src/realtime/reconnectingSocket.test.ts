/*
 * Exercises the reconnecting connection with fake sockets and fake timers: when it tries again,
 * when it gives up or reports trouble, and whose events it passes on. A test ends the latest
 * socket to provoke a retry, then moves the clock to let the next attempt happen. Since ended
 * sockets stay in `FakeSocket.all`, its length counts the attempts made.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { FakeSocket } from './fakeSocket'
import { ReconnectingSocket, type ConnectionRules } from './reconnectingSocket'

vi.mock('@/platform/socket', async original => ({
  ...(await original<object>()),
  openSocket: (options: ConstructorParameters<typeof FakeSocket>[0]) => new FakeSocket(options),
}))

beforeEach(() => {
  vi.useFakeTimers()
  FakeSocket.all.length = 0
})

const address = () => 'ws://service'
/**
 * Doubles from 1000 ms: attempt 3 waits 4000, attempt 5 reaches 16,000, and later ones stay there.
 */
const growing = (attempt: number) => Math.min(1000 * 2 ** (attempt - 1), 16_000)

test.each<[string, ConnectionRules['retryDelay'], number[]]>([
  ['longer and longer', growing, [1000, 2000, 4000, 8000, 16_000, 16_000]],
  ['a few times', attempt => (attempt <= 3 ? 1500 : undefined), [1500, 1500, 1500]],
  ['never', undefined, []],
])('a connection that keeps failing is tried again %s', (_, retryDelay, waits) => {
  const attempts: number[] = []
  // The address is asked for at each attempt, so pushing the time there logs when every attempt
  // began.
  const connection = new ReconnectingSocket({ address: () => `${attempts.push(Date.now())}`, retryDelay }, {})
  connection.connect({})
  for (let i = 0; i < 6; i++) {
    // Once the rule returns undefined the connection rests, and there is no live socket left to
    // end.
    if (connection.isActive) FakeSocket.latest.end()
    vi.advanceTimersToNextTimer()
  }
  // `slice(1)` shifts the index by one, so `attempts[i]` is the attempt before `time`.
  expect(attempts.slice(1).map((time, i) => time - attempts[i]!)).toEqual(waits)
})

test('after ten failures the user may be told, once until it has been open', () => {
  const onReconnectFailed = vi.fn()
  new ReconnectingSocket({ address, retryDelay: growing }, {}).connect({ onReconnectFailed })
  const fail = (times: number) => {
    for (let i = 0; i < times; i++) {
      FakeSocket.latest.end()
      vi.advanceTimersToNextTimer()
    }
  }
  // Ten failures stay silent and the eleventh tells; the four after it add no second call. Opening
  // resets the count, so it takes eleven more.
  fail(10)
  expect(onReconnectFailed).not.toHaveBeenCalled()
  fail(5)
  expect(onReconnectFailed).toHaveBeenCalledOnce()
  FakeSocket.latest.open()
  fail(11)
  expect(onReconnectFailed).toHaveBeenCalledTimes(2)
})

test('without a network it waits for one', () => {
  const online = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  new ReconnectingSocket({ address, retryDelay: growing, waitsForNetwork: true }, {}).connect({})
  FakeSocket.latest.end()
  vi.advanceTimersByTime(60_000)
  expect(FakeSocket.all).toHaveLength(1)
  online.mockReturnValue(true)
  dispatchEvent(new Event('online'))
  // A repeated online event must not open another socket beside the one just begun.
  dispatchEvent(new Event('online'))
  expect(FakeSocket.all).toHaveLength(2)
})

test('only the current socket counts, and an open one is used again', () => {
  const [onOpen, onMessage, onClose] = [vi.fn(), vi.fn(), vi.fn()]
  const connection = new ReconnectingSocket({ address, retryDelay: growing }, { onMessage, onClose })
  connection.connect({})
  const old = FakeSocket.latest
  // Connecting again while the first socket is still opening replaces it, so its late events reach
  // nobody.
  connection.connect({ onOpen })
  old.open()
  old.receive('late')
  expect([onOpen, onMessage, onClose].map(listener => listener.mock.calls.length)).toEqual([0, 0, 0])

  FakeSocket.latest.open()
  connection.connect({ onOpen })
  expect(onOpen.mock.calls).toEqual([[{}], [{ isReused: true }]])
  expect(FakeSocket.all).toHaveLength(2)
})

test('whoever closes it while it tells of a break has the last word', () => {
  const connection = new ReconnectingSocket({ address, retryDelay: growing }, {})
  // The listener closes the connection in the middle of the break being told; a retry planned
  // regardless would show up as a second socket.
  connection.connect({ onClose: () => connection.close() })
  FakeSocket.latest.end()
  vi.runAllTimers()
  expect([connection.isActive, FakeSocket.all.length]).toEqual([false, 1])
})
