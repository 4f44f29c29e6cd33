/*
 * Checks signing in to the chat service and refreshing its credentials, with a fake SDK and fake
 * HTTP requests. The tests share `imService` and the storage, so each begins with a session of
 * account 10001 and stored credentials for `lin`, and ends by clearing the session. The server has
 * no credentials until a test calls `serverHas`, and `signedInAs` lists the sign-ins that reached
 * the SDK.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { watch } from 'vue'
import { httpGet } from '@/core/request'
import { clearSessionState } from '@/core/sessionLife'
import { storage } from '@/platform/storage'
import { refreshImCredentials, startImCredentialRefresh, stopImCredentialRefresh } from './credentials'
import { fakeSdk, type FakeSdk } from './fakeSdk'
import { ensureImLogin, renewImLogin, returnToIm } from './login'
import { imService } from './service'

vi.mock('@/core/request', () => ({ httpGet: vi.fn(), httpPost: vi.fn(async () => ({})) }))

let sdk: FakeSdk
const credentials = (userID: string, userSig = 'sig') => ({ appId: '1400', userID, userSig })
const serverHas = (data?: object) => vi.mocked(httpGet).mockImplementation(async () => ({ code: 200, data }))
const signedInAs = () => sdk.login.mock.calls.map(([{ userID, userSig }]) => `${userID} ${userSig}`)

function openSession(account: number, im?: object) {
  storage.set('authToken', `token of ${account}`)
  storage.set('clientInfo', { clientAccountId: account })
  if (im) storage.set('im', im)
}

beforeEach(() => {
  sdk = fakeSdk()
  serverHas(undefined)
  openSession(10001, credentials('lin'))
})
afterEach(() => {
  clearSessionState()
  vi.clearAllMocks()
})

test('whoever asks at the same time shares one sign-in, and nobody signs in twice', async () => {
  // Both calls have the same token in their key and share a run. The later call runs again, but
  // `enter` returns early because `lin` is in already.
  expect(await Promise.all([ensureImLogin(), ensureImLogin()])).toEqual([true, true])
  expect(await ensureImLogin()).toBe(true)
  expect(signedInAs()).toEqual(['lin sig'])
})

test('a visitor is not signed in, and the server is not asked', async () => {
  clearSessionState()
  expect(await ensureImLogin()).toBe(false)
  expect(httpGet).not.toHaveBeenCalled()
})

// Each row makes `read` give undefined: `appId` '0' is not above 0, and an empty signature is
// falsy. `enter` then throws, and the catch in `signIn` fetches.
test.each([
  ['missing', undefined],
  ['without an application', { ...credentials('lin'), appId: '0' }],
  ['without a signature', credentials('lin', '')],
])('credentials that are %s are fetched', async (_, stored) => {
  storage.set('im', stored)
  serverHas(credentials('lin', 'new'))
  expect(await ensureImLogin()).toBe(true)
  expect(signedInAs()).toEqual(['lin new'])
})

test('a signature that the service refuses is renewed', async () => {
  // Only the first attempt is refused. The retry happens because `new` differs from the stored
  // `sig`; the same signature again would pass the failure on.
  sdk.login.mockRejectedValueOnce(Object.assign(new Error('expired'), { code: 20003 }))
  serverHas(credentials('lin', 'new'))
  expect(await ensureImLogin()).toBe(true)
  expect(signedInAs()).toEqual(['lin sig', 'lin new'])

  serverHas(credentials('lin', 'newer'))
  const heard = vi.fn()
  imService.addEventListener('friendListUpdated', heard)
  expect(await renewImLogin()).toBe(true)
  expect(signedInAs().at(-1)).toBe('lin newer')
  sdk.tell('FRIEND_LIST_UPDATED')
  // The listener outlives the renewal and is heard once, not once for each sign-in.
  expect(heard).toHaveBeenCalledTimes(1)
})

test('whoever has signed in elsewhere stays out until they want back, and a failure then is tried again', async () => {
  await ensureImLogin()
  sdk.tell('KICKED_OUT')
  expect(await ensureImLogin()).toBe(false)
  expect(sdk.login).toHaveBeenCalledTimes(1)
  // The server has no credentials here, so nothing is retried within this attempt. The kick-out is
  // already forgotten, and so the next call gets in.
  sdk.login.mockRejectedValueOnce(new Error('no answer'))
  expect(await returnToIm()).toBe(false)
  expect(await ensureImLogin()).toBe(true)
})

test('nobody is ready before it is known who they are', async () => {
  const seen: string[] = []
  // A synchronous watcher sees the id at the very moment of readiness, which the fake announces
  // before `login` answers. A later flush would hide an id that is set too late.
  const stop = watch(
    () => imService.isReady,
    () => seen.push(imService.currentUserID),
    { flush: 'sync' },
  )
  await ensureImLogin()
  stop()
  expect(seen).toEqual(['lin'])
})

test('the next user takes the place of the one before', async () => {
  await ensureImLogin()
  openSession(10002, credentials('chen'))
  expect(await ensureImLogin()).toBe(true)
  // `openSession` only writes to the storage, so this logout comes from `enter`, which found
  // another id.
  expect(sdk.logout).toHaveBeenCalledTimes(1)
  expect(imService.currentUserID).toBe('chen')
})

test('a sign-out while somebody is being signed in leaves nobody in', async () => {
  const signingIn = ensureImLogin()
  clearSessionState()
  expect(await signingIn).toBe(false)
  expect(imService.tim).toBeNull()
})

// Ids of one to five digits are passed over: `123` gives way to `velmo_a`, `123456` stays, and
// with `12` and `34` alone the first one wins.
test.each([
  ['a name wins over a short number', { userID: '123', imAccount: 'velmo_a' }, 'velmo_a'],
  ['a long number is one', { userID: '123456', imAccount: 'velmo_a' }, '123456'],
  ['short numbers are better than nothing', { userID: '', userId: '12', account: '34' }, '12'],
])('%s', async (_, names, userID) => {
  serverHas({ appId: 1400, userSig: 'new', ...names })
  expect(await refreshImCredentials()).toMatchObject({ userID, nickName: '用户' })
  expect(storage.get('im')).toEqual({ appId: 1400, userID, userSig: 'new', nickName: '用户' })
})

test('only whole credentials of the same user take the place of the stored ones', async () => {
  const stored = storage.get('im')
  serverHas({ appId: 1400, userID: 'lin' })
  expect(await refreshImCredentials()).toBeUndefined()

  serverHas(credentials('lin', 'new'))
  const refreshing = refreshImCredentials()
  // The account changes while the answer is on its way; `checkAccount` then throws, and nothing is
  // stored.
  openSession(10002)
  expect(await refreshing).toBeUndefined()
  expect(storage.get('im')).toEqual(stored)
})

test('credentials stay fresh until the last page that wants them has gone', async () => {
  vi.useFakeTimers()
  serverHas(credentials('lin', 'new'))
  const asked = async (minutes: number) => {
    vi.mocked(httpGet).mockClear()
    await vi.advanceTimersByTimeAsync(minutes * 60_000)
    return vi.mocked(httpGet).mock.calls.length
  }
  startImCredentialRefresh()
  startImCredentialRefresh()
  stopImCredentialRefresh()
  // One holder is left after two starts and one stop. With a refresh every 30 minutes, 61 minutes
  // see those at 30 and 60.
  expect(await asked(61)).toBe(2)
  stopImCredentialRefresh()
  expect(await asked(61)).toBe(0)
  vi.useRealTimers()
})
