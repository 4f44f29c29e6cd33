import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { pause } from '@/platform/pause'
import { storage } from '@/platform/storage'
import { inOrder } from './inOrder'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => vi.useRealTimers())

/** Notes when each piece of work begins and ends; each takes a second. */
function watchWork() {
  const log: string[] = []
  const work = (name: string) => async () => {
    log.push(name)
    await pause(1000)
    log.push(`${name} ended`)
  }
  return { log, work }
}
const nothing = async () => undefined

test('of several changes that wait, each waits for the one before it', async () => {
  const { log, work } = watchWork()
  for (const name of ['first', 'second', 'third']) void inOrder('a record', work(name))
  await vi.advanceTimersByTimeAsync(3000)
  expect(log).toEqual(['first', 'first ended', 'second', 'second ended', 'third', 'third ended'])
})

test('a change waits while it is looked whether a lost one has come over the one before', async () => {
  const { log, work } = watchWork()
  inOrder('a record', () => Promise.reject(new Error('no answer'))).catch(nothing)
  void inOrder('a record', work('second'), { putRight: work('look') })
  await vi.advanceTimersByTimeAsync(10_500)
  void inOrder('a record', work('third'))
  await vi.advanceTimersByTimeAsync(2000)
  expect(log).toEqual(['second', 'second ended', 'look', 'look ended', 'third', 'third ended'])
})

test('the last that was taken is sent again, though the server has refused another since', async () => {
  const { log, work } = watchWork()
  let arrive = () => {}
  void inOrder('a record', () => new Promise<void>(resolve => (arrive = resolve)))
  const second = inOrder('a record', work('second'))
  await vi.advanceTimersByTimeAsync(11_000)
  await second
  await expect(inOrder('a record', () => Promise.reject({ code: 500 }))).rejects.toEqual({ code: 500 })
  arrive()
  await vi.advanceTimersByTimeAsync(1000)
  expect(log).toEqual(['second', 'second ended', 'second', 'second ended'])
})

test.each([
  ['whoever has signed in since', 'clientInfo', { id: '1' }, { id: '2' }, 5000],
  [
    'a company that came into use while it was sent',
    'currentIdentity',
    { identityType: 'COMPANY', identityId: 1 },
    { identityType: 'COMPANY', identityId: 2 },
    500,
  ],
])('nothing is put right in the name of %s', async (_, key, own, other, time) => {
  const { log, work } = watchWork()
  storage.set(key, own)
  inOrder('a record', () => Promise.reject(new Error('no answer'))).catch(nothing)
  void inOrder('a record', work('second'), { putRight: work('look') })
  await vi.advanceTimersByTimeAsync(time)
  storage.set(key, other)
  await vi.advanceTimersByTimeAsync(20_000)
  storage.remove(key)
  expect(log).toEqual(['second', 'second ended'])
})

test('what waits for its form and for its record waits only once', async () => {
  const { log, work } = watchWork()
  const save = (send: () => Promise<unknown>) => inOrder('a form', () => inOrder('its record', send), { putRight: nothing })
  void save(() => new Promise(() => undefined))
  void save(work('second'))
  await vi.advanceTimersByTimeAsync(2900)
  expect(log).toEqual([])
  await vi.advanceTimersByTimeAsync(100)
  expect(log).toEqual(['second'])
})
