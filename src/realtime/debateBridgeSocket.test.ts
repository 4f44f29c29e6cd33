/*
 * Checks that a bridge client is shared by its trimmed id and passes on debate frames alone.
 */
import { expect, test, vi } from 'vitest'
import { getDebateBridgeSocket } from './debateBridgeSocket'
import { FakeSocket } from './fakeSocket'

vi.mock('@/platform/socket', async original => ({
  ...(await original<object>()),
  openSocket: (options: ConstructorParameters<typeof FakeSocket>[0]) => new FakeSocket(options),
}))

test('a client hears of its debates, and of nothing else', () => {
  const client = getDebateBridgeSocket(' a/7 ')
  expect(getDebateBridgeSocket('a/7')).toBe(client)
  const frames: unknown[] = []
  client.on('frame', frame => frames.push(frame))
  client.connect()
  // The slash in the id is encoded, so it stays one path segment.
  expect(FakeSocket.latest.options.url).toMatch('/bridge/ws/chatServer/a%2F7')
  // The text '62' becomes a number and missing data an empty object; 64 and non-JSON are dropped.
  for (const frame of [{ type: '62', data: { text: '结论' } }, { type: 61 }, { type: 64 }, 'no JSON'])
    FakeSocket.latest.receive(frame)
  expect(frames).toEqual([
    { type: 62, data: { text: '结论' } },
    { type: 61, data: {} },
  ])
  expect(() => getDebateBridgeSocket(' ')).toThrow()
})
