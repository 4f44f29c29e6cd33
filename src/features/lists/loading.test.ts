import { effectScope } from 'vue'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { clearSessionState, saveLoginTokens } from '@/core/sessionLife'
import { useLoad } from '@/core/useLoad'
import { usePagedList } from './usePagedList'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => vi.useRealTimers())

const signIn = () => saveLoginTokens({ token: 'T', clientAccountId: 1 })

/** The two ways to load something for a page. */
const LOADERS = {
  useLoad(fetch: () => Promise<{ id: number }[]>) {
    const load = useLoad(fetch)
    void load.run()
    return { load, again: load.run, rows: () => load.data }
  },
  usePagedList(fetch: () => Promise<{ id: number }[]>) {
    const load = usePagedList(fetch)
    void load.restart()
    return { load, again: load.more, rows: () => load.rows }
  },
}

test.each(Object.entries(LOADERS))('%s offers another try when no answer comes, and still takes a late one', async (_, begin) => {
  const answers: ((rows: { id: number }[]) => void)[] = []
  const { load, rows } = begin(() => new Promise(resolve => answers.push(resolve)))
  await vi.advanceTimersByTimeAsync(19_000)
  expect(load).toMatchObject({ loading: true, failed: false })
  await vi.advanceTimersByTimeAsync(1000)
  expect(load).toMatchObject({ loading: false, failed: true })
  answers[0]!([{ id: 1 }])
  await vi.advanceTimersByTimeAsync(0)
  expect([load.failed, rows()]).toEqual([false, [{ id: 1 }]])
})

test.each(Object.entries(LOADERS))('%s takes the first answer that comes to whoever asks again and again', async (_, begin) => {
  let asked = 0
  const { load, again, rows } = begin(() => new Promise(resolve => setTimeout(resolve, 27_000, [{ id: ++asked }])))
  await vi.advanceTimersByTimeAsync(21_000)
  void again()
  await vi.advanceTimersByTimeAsync(6000)
  expect([load.failed, load.loading, rows()]).toEqual([false, false, [{ id: 1 }]])
  // Nothing changes any more under whoever reads it.
  await vi.advanceTimersByTimeAsync(60_000)
  expect([load.failed, load.loading, rows()]).toEqual([false, false, [{ id: 1 }]])
})

test.each(Object.entries(LOADERS))('%s asks again for what has failed once somebody signs in', async (_, begin) => {
  clearSessionState()
  const fetch = vi.fn(async () => [{ id: 1 }]).mockRejectedValueOnce({ statusCode: 401 })
  const { load, rows } = effectScope().run(() => begin(fetch))!
  await vi.advanceTimersByTimeAsync(0)
  expect(load.failed).toBe(true)
  for (let i = 0; i < 2; i++) {
    signIn()
    await vi.advanceTimersByTimeAsync(0)
    expect([load.failed, rows(), fetch.mock.calls.length]).toEqual([false, [{ id: 1 }], 2])
    clearSessionState()
  }
})
