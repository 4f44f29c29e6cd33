/*
 * Plays launches of the app against a fake push plug-in and checks when this phone's id is stored
 * and when it is bound to an account. The server call is mocked and time is faked, so the timers
 * of the registration run only when a test moves the clock.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { savePushClientId } from '@/api/account'
import { storage } from '@/platform/storage'

vi.mock('@/api/account', () => ({ savePushClientId: vi.fn(() => Promise.resolve()) }))

/**
 * `vi.mock` factories are lifted above the imports, so what they read has to be hoisted with them.
 */
const phone = vi.hoisted(() => ({ platform: 'android' }))
vi.mock('@/platform/device', async original => ({
  ...(await original<object>()),
  isIosDevice: () => phone.platform === 'ios',
}))

// Loaded once outside the tests, whose time is limited.
await import('./registration')

/** Each test is a new launch of the app on a phone with these plug-ins. */
async function launch(platform: 'android' | 'ios', push?: object) {
  phone.platform = platform
  vi.stubGlobal('phoneShell', push ? { 'Aliyun-Push': push } : {})
  // `started` and `retryScheduled` live in the module and would carry over from one test to the
  // next. The mocks outlast the reset, so the fresh modules call the same `savePushClientId` that
  // is checked here.
  vi.resetModules()
  const registration = await import('./registration')
  registration.scheduleAliyunNativePushInit()
  // The start is put off by a timer without delay; this lets it run.
  await vi.advanceTimersByTimeAsync(0)
  return registration
}

beforeEach(() => {
  localStorage.clear()
  vi.useFakeTimers()
  vi.mocked(savePushClientId).mockClear()
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('an id that comes while signed in is bound to the account, once', async () => {
  storage.set('authToken', 'token')
  storage.set('clientInfo', { clientAccountId: 10001 })
  storage.set('deviceBrand', 'Pixel')
  let tell!: (event: object) => void
  // The plug-in gives no id at first, and `tell` keeps its callback so that the test chooses when
  // the id arrives.
  await launch('android', { registerPush: (onEvent: typeof tell) => (tell = onEvent), getDeviceId: () => null })
  expect(savePushClientId).not.toHaveBeenCalled()

  tell({ event: 'registerPush', code: 'success', data: { deviceId: ' d1 ' } })
  // Trimmed, the first id was stored as 'd1', so this one is not new and binds nothing.
  tell({ event: 'registerPush', code: 'success', data: { deviceId: 'd1' } })
  expect(storage.get('pushClientId')).toBe('d1')
  expect(vi.mocked(savePushClientId).mock.calls).toEqual([['10001', 'd1', 'Pixel']])
})

test('whoever signs in gets the notifications of this phone, if the account has a number', async () => {
  storage.set('pushClientId', ' d1 ')
  await launch('android')
  // Imported after the reset in `launch`, so that it is the very instance at which the
  // registration put its `onSessionStart` listener.
  const { saveLoginTokens } = await import('@/core/sessionLife')
  // The account 'x' is not all digits, and `id` does not stand in for it.
  saveLoginTokens({ satoken: 'a', clientAccountId: 'x', id: 5 })
  expect(savePushClientId).not.toHaveBeenCalled()
  saveLoginTokens({ satoken: 'b', clientAccountId: 7 })
  // The brand is empty because this test stores none.
  expect(vi.mocked(savePushClientId).mock.calls).toEqual([['7', 'd1', '']])
})

test('an account that has lost this phone gets it back when the app is shown', async () => {
  storage.set('pushClientId', 'd1')
  storage.set('authToken', 'token')
  storage.set('clientInfo', { clientAccountId: 7 })
  const { retryAliyunNativePushInitIfNeeded } = await launch('android')
  // The stored id is not new, so only the binding at the head of the retry can send it again.
  retryAliyunNativePushInitIfNeeded()
  expect(savePushClientId).toHaveBeenCalledExactlyOnceWith('7', 'd1', '')
})

test('a registration without an id asks for it', async () => {
  await launch('android', {
    // Success without data yields an empty id, which makes the registration call `getDeviceId`;
    // that answers under another spelling, `deviceID`.
    registerPush: (tell: (event: object) => void) => tell({ event: 'registerPush', code: 'success' }),
    getDeviceId: (answer?: (result: object) => void) => answer?.({ deviceID: 'd2' }),
  })
  expect(storage.get('pushClientId')).toBe('d2')
  expect(savePushClientId).not.toHaveBeenCalled()
})

test('an iPhone is asked for half a minute, and again whenever the app is shown', async () => {
  let id = ''
  const getDeviceId = () => ({ data: { deviceId: id } })
  const { retryAliyunNativePushInitIfNeeded } = await launch('ios', { setNotificationCallback: () => undefined, getDeviceId })
  // The checks up to 15 seconds have found an empty id by now; the last one, at 25, is still to
  // come.
  await vi.advanceTimersByTimeAsync(20_000)
  expect(storage.get('pushClientId')).toBeUndefined()
  id = 'late'
  await vi.advanceTimersByTimeAsync(5000)
  expect(storage.get('pushClientId')).toBe('late')

  storage.remove('pushClientId')
  // The push service has started but the id is gone, so it is asked for at once, without moving
  // the clock.
  retryAliyunNativePushInitIfNeeded()
  expect(storage.get('pushClientId')).toBe('late')
})

test('a plug-in that was missing at the launch is found after a later show', async () => {
  const { retryAliyunNativePushInitIfNeeded } = await launch('android')
  const registerPush = vi.fn()
  vi.stubGlobal('phoneShell', { 'Aliyun-Push': { registerPush } })
  retryAliyunNativePushInitIfNeeded()
  // The second call finds a retry already scheduled, so a single start follows after the 2000 ms.
  retryAliyunNativePushInitIfNeeded()
  await vi.advanceTimersByTimeAsync(2000)
  expect(registerPush).toHaveBeenCalledOnce()
})
