import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { storage } from '@/platform/storage'
import { httpPost } from '../request'
import type { AnalyticsBatch } from './events'
import { savePendingLoginDestination, trackPendingLoginDestination } from './loginDestination'
import { analyticsTracker, ANALYTICS_STORAGE_KEYS } from './tracker'

vi.mock('../request', () => ({ httpPost: vi.fn() }))

const post = vi.mocked(httpPost)
const batches = () => post.mock.calls.map(([, body]) => body as AnalyticsBatch)
const idsOf = (batch?: AnalyticsBatch) => batch?.events.map(event => event.eventId)
const storedIds = () => (storage.get<{ eventId: string }[]>(ANALYTICS_STORAGE_KEYS.QUEUE) ?? []).map(event => event.eventId)

const track = (eventId: string, properties = {}) => analyticsTracker.track('login_submitted', properties, { eventId })
const trackMany = (count: number) => Array.from({ length: count }, (_, i) => track(`e${i + 1}`))
const acknowledge = (_url: string, body?: object) =>
  Promise.resolve({ code: 200, data: { acknowledgedEventIds: idsOf(body as AnalyticsBatch) } })

beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2026-03-02T09:00:00') })
  post.mockReset().mockImplementation(acknowledge)
})
afterEach(async () => {
  // The flight of a test ends before the next one begins.
  await vi.advanceTimersByTimeAsync(0)
  analyticsTracker.reset()
  vi.useRealTimers()
})

test('nine events wait 20 seconds, the tenth sends all at once', async () => {
  trackMany(9)
  await vi.advanceTimersByTimeAsync(19_999)
  expect(post).not.toHaveBeenCalled()
  track('e10')
  expect(idsOf(batches()[0])).toHaveLength(10)
  await vi.advanceTimersByTimeAsync(0)
  expect(storedIds()).toEqual([])
})

test('what is tracked during a flight follows at once in batches of 30', async () => {
  let answer!: (body: unknown) => void
  post.mockImplementationOnce(() => new Promise(resolve => (answer = resolve)))
  trackMany(45)
  expect(batches()).toHaveLength(1)
  answer({ code: 200, data: { acknowledgedEventIds: idsOf(batches()[0]) } })
  await vi.advanceTimersByTimeAsync(10)
  expect(batches().map(batch => batch.events.length)).toEqual([10, 30, 5])
})

test('only acknowledged and finally rejected events leave the queue; the rest is sent again later', async () => {
  post.mockResolvedValueOnce({
    code: 200,
    data: {
      acknowledgedEventIds: ['a'],
      rejectedEvents: [
        { eventId: 'b', retryable: false },
        { eventId: 'c', retryable: true },
      ],
    },
  })
  for (const id of ['a', 'b', 'c']) track(id)
  await expect(analyticsTracker.flush()).resolves.toMatchObject({ sent: 2, remaining: 1 })
  expect(storedIds()).toEqual(['c'])

  // An answer that settles nothing is no reason to ask again at once.
  post.mockResolvedValueOnce({ code: 200, data: null })
  await vi.advanceTimersByTimeAsync(19_999)
  expect(post).toHaveBeenCalledTimes(2)
  await vi.advanceTimersByTimeAsync(1)
  expect(post).toHaveBeenCalledTimes(3)
})

test('a restart sends the stored queue at once', async () => {
  track('old')
  const queue = storage.get(ANALYTICS_STORAGE_KEYS.QUEUE)
  analyticsTracker.reset()
  storage.set(ANALYTICS_STORAGE_KEYS.QUEUE, queue)
  analyticsTracker.init()
  await vi.advanceTimersByTimeAsync(0)
  expect(idsOf(batches()[0])).toEqual(['old'])
})

test('server and connection failures are retried with growing patience, refusals drop the batch', async () => {
  const retryable = [{ statusCode: 503 }, { code: 502 }, { errMsg: 'request:fail timeout' }]
  for (const failure of retryable) post.mockRejectedValueOnce(failure)
  track('a')
  await analyticsTracker.flush().catch(() => undefined)
  for (const [i, delay] of [1000, 2000, 4000].entries()) {
    await vi.advanceTimersByTimeAsync(delay - 1)
    expect(post).toHaveBeenCalledTimes(i + 1)
    await vi.advanceTimersByTimeAsync(1)
    expect(post).toHaveBeenCalledTimes(i + 2)
  }
  expect(storedIds()).toEqual([])

  for (const failure of [{ statusCode: 400 }, { code: 1001, msg: 'no' }]) {
    post.mockRejectedValueOnce(failure)
    track('b')
    await expect(analyticsTracker.flush()).rejects.toBe(failure)
    expect(storedIds()).toEqual([])
  }
})

test.each([
  ['a private name refuses the event', { phoneModel: 'x' }, null],
  ['in any letter case', { userToken: 'x' }, null],
  ['a name begins with a letter', { '1st': 'x' }, null],
  ['and has at most 64 characters', { ['a'.repeat(65)]: 'x' }, null],
  ['no records', { a: {} }, null],
  ['no lists of numbers', { a: [1] }, null],
  ['no endless numbers', { a: Infinity }, null],
  ['nothing larger than a batch', { a: Array(70).fill('x'.repeat(2000)) }, null],
  [
    'absent values disappear, texts are cut',
    { a: null, b: 'x'.repeat(3000), c: ['y'], d: false },
    { b: 'x'.repeat(2048), c: ['y'], d: false },
  ],
])('%s', (_, properties, expected) => {
  expect(track('a', properties)).toBe(expected && 'a')
  expect(analyticsTracker.getState().events.map(event => event.properties)).toEqual(expected ? [expected] : [])
})

test('unknown names are refused, and the foreground event never enters the queue', async () => {
  expect(analyticsTracker.track('page_opened')).toBeNull()
  post.mockRejectedValueOnce({ statusCode: 503 })
  expect(analyticsTracker.track('client_foregrounded', {}, { pagePath: '' })).not.toBeNull()
  expect(batches()[0]!.events[0]).toMatchObject({ eventName: 'client_foregrounded', pagePath: '', properties: {} })
  await vi.advanceTimersByTimeAsync(60_000)
  expect(post).toHaveBeenCalledTimes(1)
})

test('half an hour without an event ends the session', () => {
  const sessionAfter = (minutes: number) => {
    vi.setSystemTime(Date.now() + minutes * 60_000)
    return analyticsTracker.getState().sessionId
  }
  const first = sessionAfter(0)
  expect(sessionAfter(29)).toBe(first)
  expect(sessionAfter(30)).not.toBe(first)
})

test('the destination of a sign-in is reported once, by the page it names, within ten minutes', () => {
  const attempt = { loginFlowId: 'f', loginAttemptId: 'a', loginMethod: 'SMS_CODE' }
  expect(savePendingLoginDestination({ loginFlowId: 'f', loginAttemptId: '' }, 'HOME')).toBe(false)
  savePendingLoginDestination(attempt, 'PERSON_IDENTITY_SETUP')
  expect(trackPendingLoginDestination('HOME')).toBeNull()
  expect(trackPendingLoginDestination('PERSON_IDENTITY_SETUP')).not.toBeNull()
  expect(trackPendingLoginDestination('PERSON_IDENTITY_SETUP')).toBeNull()
  expect(analyticsTracker.getState().events[0]!.properties).toEqual({ ...attempt, destination: 'PERSON_IDENTITY_SETUP' })

  savePendingLoginDestination(attempt, 'HOME')
  vi.setSystemTime(Date.now() + 11 * 60_000)
  expect(trackPendingLoginDestination('HOME')).toBeNull()
  expect(trackPendingLoginDestination()).toBeNull()
})
