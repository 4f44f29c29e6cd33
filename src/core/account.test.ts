import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { storage } from '@/platform/storage'
import { validateSession } from './account'
import { httpGet } from './request'
import { onSessionEnd } from './sessionLife'

vi.mock('./request', () => ({ httpGet: vi.fn() }))

const ended = vi.fn()
onSessionEnd(ended)

beforeEach(() => {
  vi.useFakeTimers()
  localStorage.clear()
  ended.mockClear()
  storage.set('authToken', 'T')
  storage.set('currentMemoryId', '1')
  storage.set('pushClientId', 'P')
})
afterEach(() => void vi.useRealTimers())

const answers = (data: unknown) => () => Promise.resolve(data)
const fails = (error: unknown) => () => Promise.reject(error)
async function refusesOld() {
  storage.set('authToken', 'new')
  throw { code: 401 }
}

test.each([
  ['an accepted session', answers({ code: 200 }), true],
  ['only data', answers({ code: 0, data: { id: 1 } }), true],
  ['an empty answer', answers({ code: 0, data: {} }), false],
  ['a refusal in the envelope', fails({ code: 401 }), false],
  ['a refusal that speaks of a timeout', fails({ code: 401, message: 'token timeout' }), false],
  ['a refusal of the session before this one', refusesOld, true],
  ['a refusal by HTTP', fails({ statusCode: 401 }), false],
  ['a server fault', fails({ statusCode: 500 }), true],
  ['no network', fails({ errMsg: 'request:fail Network Error' }), true],
  ['what is no record', answers('维护中'), true],
  ['silence', () => new Promise(() => undefined), true],
])('%s', async (_, answer, stands) => {
  vi.mocked(httpGet).mockImplementationOnce(answer as typeof httpGet)
  const outcome = validateSession()
  await vi.advanceTimersByTimeAsync(15_000)
  await expect(outcome).resolves.toBe(stands)
  expect(storage.keys().sort()).toEqual(stands ? ['authToken', 'currentMemoryId', 'pushClientId'] : ['pushClientId'])
  expect(ended).toHaveBeenCalledTimes(stands ? 0 : 1)
})
