/*
 * Starts whileLoading or whileSending with work that the test itself settles, then checks what the
 * caller hears, whether the work was told to stop, and that the overlay goes. Overlay and toast
 * are mocks, while pages and storage are not mocked here. Each test begins a wait, leaves or
 * settles it, and lets the pending promises run before it looks.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { showOverlay, showToast } from '@/platform/feedback'
import { currentPage, goBack, openPage, relaunch, setPageRoutes } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { whileLoading, whileSending } from './waiting'

/**
 * Vitest lifts vi.mock above the imports, so its factory may name this constant only inside a
 * function that runs later.
 */
const hide = vi.fn()
vi.mock('@/platform/feedback', () => ({ showOverlay: vi.fn(() => hide), showToast: vi.fn() }))
setPageRoutes([{ path: 'home' }, { path: 'form' }, { path: 'signIn' }])

/** What the overlay does when the user no longer waits. */
const giveUp = () => vi.mocked(showOverlay).mock.lastCall![1]!()
/**
 * A timer fires after the promise reactions that are already queued, so a whole chain of awaits
 * has settled by then.
 */
const later = () => new Promise(resolve => setTimeout(resolve))
/** Some work that the test ends. */
function begin<T>(wait: (work: (signal: AbortSignal) => Promise<T>) => Promise<T | undefined>) {
  // Both are set by the time `wait(work)` returns, because the two waits call their work before
  // their first await.
  let signal!: AbortSignal
  let end!: { resolve: (answer: T) => void; reject: (failure: unknown) => void }
  const outcome = vi.fn()
  const work = (given: AbortSignal) => ((signal = given), new Promise<T>((resolve, reject) => (end = { resolve, reject })))
  void wait(work).then(outcome, failure => outcome({ failure }))
  return { ...end, signal, outcome }
}

beforeEach(() => {
  vi.clearAllMocks()
  localStorage.clear()
  relaunch('home')
  openPage('form')
})

test.each([
  ['gives up', giveUp],
  ['goes back', goBack],
  ['opens another page', () => openPage('home')],
])('whoever %s while something is fetched hears no more of it', async (_, leave) => {
  const { signal, resolve, outcome } = begin(whileLoading<string>)
  leave()
  resolve('late')
  await later()
  expect([signal.aborted, outcome.mock.calls, hide.mock.calls.length]).toEqual([true, [[undefined]], 1])
})

test('whoever stops waiting for something sent is told that it may be done, and nothing follows', async () => {
  const { signal, resolve, outcome } = begin(whileSending<string>)
  giveUp()
  await later()
  resolve('late')
  await later()
  expect([signal.aborted, outcome.mock.calls, hide.mock.calls.length]).toEqual([true, [[undefined]], 1])
  expect(showToast).toHaveBeenCalledExactlyOnceWith('可能已经完成，再试之前请先查看')
})

test('what was sent ends on its own page: once that is in front again, and not when it is closed', async () => {
  for (const isClosed of [false, true]) {
    const { resolve, outcome } = begin(whileSending<string>)
    openPage('signIn')
    resolve('done')
    await later()
    // The work is done, but the sign-in page is in front: the answer is held until the form
    // returns or is closed.
    expect(outcome).not.toHaveBeenCalled()
    if (isClosed) relaunch('home')
    else goBack()
    currentPage()!.events.emit('show')
    await vi.waitFor(() => expect(outcome.mock.calls).toEqual([[isClosed ? undefined : 'done']]))
  }
  expect(currentPage()?.route).toBe('home')
})

test('a session that has ended over it is over by then: the user reads that nothing was sent', async () => {
  storage.set('token', 'old')
  const { reject, outcome } = begin(whileSending<string>)
  const refusal = { statusCode: 401, data: { message: '登录已过期，请重新登录' } }
  storage.set('token', 'new')
  reject(refusal)
  await later()
  expect(outcome).toHaveBeenCalledWith({ failure: { message: '刚才没有提交成功，请再试一次' } })

  // This wait starts with the token 'new' and nothing replaces it, so the same 401 passes through
  // unchanged.
  const wrongCode = begin(whileSending<string>)
  wrongCode.reject(refusal)
  await later()
  expect(wrongCode.outcome).toHaveBeenCalledWith({ failure: refusal })
})
