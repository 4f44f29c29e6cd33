import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { confirm } from '@/platform/feedback'
import { createOnce, newIn } from './createOnce'

vi.mock('@/platform/feedback', () => ({ confirm: vi.fn() }))

let stored: { id: number; text: string }[]
let answers: (() => Promise<void>)[]

const lost = () => Promise.reject(new Error('no answer'))
const refused = () => Promise.reject({ code: 500 })
const late = () => new Promise<void>(resolve => setTimeout(resolve, 20_000))

const post = () =>
  createOnce({
    async create({ text }: { text: string }) {
      const answer = answers.shift()
      if (answer === refused) return refused()
      const made = { id: stored.length, text }
      stored.push(made)
      await answer?.()
      return made
    },
    find: async ({ text }) => stored.find(one => one.text === text),
    change: async (made, { text }) => Object.assign(made, { text }),
  })
const waits = () => new AbortController().signal

beforeEach(() => {
  vi.useFakeTimers()
  stored = []
  answers = []
})
afterEach(() => void vi.useRealTimers())

test.each([
  ['the same after a lost answer', [lost], ['a', 'a'], ['a']],
  ['other words after a lost answer', [lost], ['a', 'b'], ['b']],
  ['the same after a refusal', [refused], ['a', 'a'], ['a']],
  ['the same on purpose, once the first is known', [], ['a', 'a'], ['a', 'a']],
])('%s', async (_, given, texts, expected) => {
  answers = given
  const send = post()
  for (const text of texts) await send({ text }, waits()).catch(() => undefined)
  expect(stored.map(({ text }) => text)).toEqual(expected)
})

test('who stops waiting and sends again gets what the first try has made, also when its answer comes in between', async () => {
  answers = [late]
  const send = post()
  const stopping = new AbortController()
  const first = send({ text: 'a' }, stopping.signal)
  stopping.abort()
  const second = send({ text: 'a' }, stopping.signal)
  await vi.advanceTimersByTimeAsync(20_000)
  const made = await first
  expect([await second, await send({ text: 'a' }, waits()), stored.length]).toEqual([made, made, 1])
})

test('where nobody could see what there was before, the user decides about something that looks like it', async () => {
  const list = vi.fn(async () => [{ id: 1, text: 'a' }])
  list.mockImplementationOnce(lost)
  const findNew = newIn(list)
  expect(await findNew(({ text }) => text === 'b')).toBeUndefined()
  expect(confirm).not.toHaveBeenCalled()
  await expect(findNew(({ text }) => text === 'a')).rejects.toEqual({ message: '没有再次提交' })
})
