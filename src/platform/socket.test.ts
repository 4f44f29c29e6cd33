import { afterEach, expect, test, vi } from 'vitest'
import { openSocket } from './socket'

afterEach(() => {
  vi.unstubAllGlobals()
  vi.unstubAllEnvs()
})

const url = 'wss://example.com/ws'
const headers = { satoken: 'T' }

test.each([
  [
    'the browser lists them for a server that knows the list',
    '1',
    false,
    ['browser', url, ['headers.v1', 'eyJzYXRva2VuIjoiVCJ9']],
  ],
  ['the browser keeps them from any other server', '', false, ['browser', url, []]],
  ['a phone sends them as they are', '1', true, ['phone', url, headers]],
])('headers: %s', (_, setting, hasShell, expected) => {
  const opened: unknown[] = []
  const open = (by: string) =>
    vi.fn(function (...args: unknown[]) {
      opened.push(by, ...args)
      return { close: () => undefined }
    })
  vi.stubEnv('VITE_SOCKET_HEADERS', setting)
  vi.stubGlobal('WebSocket', open('browser'))
  if (hasShell) vi.stubGlobal('phoneShell', { openSocket: open('phone') })
  openSocket({ url, headers }).close()
  expect(opened).toEqual(expected)
})
