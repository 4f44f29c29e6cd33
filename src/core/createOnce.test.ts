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
    async change(made, { text }) {
      Object.assign(made, { text })
      await answers.shift()?.()
      return made
    },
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
  ['other words after two lost answers', [lost, lost], ['a', 'b', 'c'], ['c']],
  ['the same after a lost change', [lost, lost], ['a', 'b', 'b'], ['b']],
  ['the first words after a lost change', [lost, lost], ['a', 'b', 'a'], ['a']],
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

test('what the answer has not named is looked for before it is changed', async () => {
  const made: { text: string }[] = []
  const send = createOnce<{ text: string }, { text: string } | undefined>({
    create: async ({ text }) => void made.push({ text }),
    find: async ({ text }) => made.find(one => one.text === text),
    change: async (one, { text }) => Object.assign(one, { text }),
  })
  await send({ text: 'a' }, AbortSignal.abort())
  await send({ text: 'b' }, waits())
  expect(made).toEqual([{ text: 'b' }])
})

test('nothing goes out once the user has stopped waiting for the look-up, or somebody else is signed in', async () => {
  localStorage.setItem('clientInfo', '{"clientAccountId":"1"}')
  const leave = [
    (stopping: AbortController) => stopping.abort(),
    () => localStorage.setItem('clientInfo', '{"clientAccountId":"2"}'),
  ]
  for (const goes of leave) {
    const stopping = new AbortController()
    const create = vi.fn(lost)
    const send = createOnce({ create, find: () => new Promise<undefined>(resolve => setTimeout(resolve, 1000)) })
    await send({ text: 'a' }).catch(() => undefined)
    const again = expect(send({ text: 'a' }, stopping.signal)).rejects.toBeTruthy()
    goes(stopping)
    await vi.advanceTimersByTimeAsync(1000)
    await again
    expect(create).toHaveBeenCalledOnce()
  }
})

test('where nobody can look, each open try is asked about, also with other words', async () => {
  vi.mocked(confirm).mockResolvedValue(true)
  const create = vi.fn(lost)
  const give = createOnce({ create })
  for (const text of ['a', 'b', 'a']) await give({ text }).catch(() => undefined)
  expect([create.mock.calls.length, vi.mocked(confirm).mock.calls.length]).toEqual([3, 2])
  vi.mocked(confirm).mockReset()
})

test('nobody is asked about what was pressed without a network', async () => {
  const online = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  const create = vi.fn(async (sent: { text: string }) => sent).mockImplementationOnce(lost)
  const send = createOnce({ create })
  await expect(send({ text: 'a' })).rejects.toThrow()
  online.mockRestore()
  expect(await send({ text: 'a' })).toEqual({ text: 'a' })
  expect(confirm).not.toHaveBeenCalled()
})

test('what nobody can change gets other words beside it only if the user wants that', async () => {
  answers = [lost]
  const made: string[] = []
  const create = async ({ text }: { text: string }) => (made.push(text), await answers.shift()?.(), text)
  const send = createOnce({ create, find: async ({ text }) => made.find(one => one === text), change: 'asks' })
  await send({ text: 'a' }).catch(() => undefined)
  for (const isWanted of [false, true]) {
    vi.mocked(confirm).mockResolvedValueOnce(isWanted)
    await send({ text: 'b' }).catch(() => undefined)
    expect(made).toEqual(isWanted ? ['a', 'b'] : ['a'])
  }
  vi.mocked(confirm).mockReset()
})

test('where nobody could see what there was before, the user decides about something that looks like it', async () => {
  const list = vi.fn(async () => [{ id: 1, text: 'a' }])
  list.mockImplementationOnce(lost)
  const findNew = newIn(list)
  expect(await findNew(({ text }) => text === 'b')).toBeUndefined()
  expect(confirm).not.toHaveBeenCalled()
  await expect(findNew(({ text }) => text === 'a')).rejects.toEqual({ message: '没有再次提交' })
})
