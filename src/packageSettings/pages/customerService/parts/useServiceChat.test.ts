import { effectScope } from 'vue'
import { expect, test, vi } from 'vitest'
import { httpGet } from '@/core/request'
import { FakeSocket } from '@/realtime/fakeSocket'
import { useServiceChat } from './useServiceChat'

vi.mock('@/core/request', () => ({ httpGet: vi.fn() }))
vi.mock('@/platform/socket', async () => {
  const { FakeSocket } = await import('@/realtime/fakeSocket')
  return { openSocket: (options: never) => new FakeSocket(options) }
})

const row = (id: number, text: string, createTime: number, senderType = 2) => ({ id, content: text, createTime, senderType })

test('what was said stands once and in its order, whichever way it comes', async () => {
  const pages = [
    Array.from({ length: 20 }, (_, i) => row(40 - i, i === 19 ? '' : `${40 - i}`, 1_000_000 - i * 60_000)),
    [row(22, '22', 0), row(20, '20', 0)],
  ]
  vi.mocked(httpGet).mockImplementation(async (_, query) => ({ code: 200, data: pages[(query as { no: number }).no - 1] }))
  const scope = effectScope()
  const chat = scope.run(useServiceChat)!
  FakeSocket.latest.open()
  const hear = (id: number, text: string, createTime: number) =>
    FakeSocket.latest.receive({ type: 'kefu_message_type', content: row(id, text, createTime) })
  hear(50, '在吗', 2_000_000)
  await vi.waitFor(() => expect(chat.history.loading).toBe(false))
  hear(50, '在吗', 2_000_000)
  hear(51, '在吗', 2_004_999)
  hear(52, '在吗', 2_005_000)
  hear(40, '40', 1_000_000)
  const ends = () => {
    const said = chat.messages.value.map(({ content }) => content)
    return [said.length, said[0], ...said.slice(-3)]
  }
  expect(ends()).toEqual([21, '22', '40', '在吗', '在吗'])
  expect(await chat.loadOlder()).toBe(true)
  expect(ends()).toEqual([22, '20', '40', '在吗', '在吗'])
  expect(vi.mocked(httpGet).mock.lastCall![1]).toMatchObject({
    no: 2,
    createTime: expect.stringMatching(/^\d{4}-\d\d-\d\d \d\d:\d\d:\d\d$/),
  })

  // What was missed joins what is there.
  pages[0] = [row(60, '回来了', 3_000_000), row(61, '在吗', 2_005_000), ...pages[0]!.slice(0, 18)]
  vi.useFakeTimers()
  FakeSocket.latest.end()
  expect(chat.status.value).toBe('disconnected')
  vi.advanceTimersByTime(5000)
  FakeSocket.latest.open()
  expect(chat.status.value).toBe('connected')
  vi.useRealTimers()
  await vi.waitFor(() => expect(ends()).toEqual([23, '20', '在吗', '在吗', '回来了']))
  scope.stop()
})
