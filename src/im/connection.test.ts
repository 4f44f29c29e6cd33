import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { httpPost } from '@/core/request'
import { appEvents } from '@/core/events'
import { isAppInFront } from '@/platform/app'
import { storage } from '@/platform/storage'
import { fakeSdk, type FakeSdk } from './fakeSdk'
import { createImService, type ImService } from './service'

vi.mock('@/platform/app', async load => ({ ...(await load<object>()), isAppInFront: vi.fn() }))
vi.mock('@/core/request', () => ({ httpGet: vi.fn(async () => ({})), httpPost: vi.fn(async () => ({})) }))

let sdk: FakeSdk
let service: ImService
const outages: string[] = []
appEvents.on('im-disconnected', ({ reason }) => outages.push(reason))

beforeEach(async () => {
  vi.useFakeTimers()
  vi.mocked(isAppInFront).mockReturnValue(true)
  vi.spyOn(Math, 'random').mockReturnValue(0)
  storage.set('authToken', 'token')
  sdk = fakeSdk()
  service = createImService()
  outages.length = 0
  await service.init('1400')
  await service.login('me', 'sig')
})
afterEach(async () => {
  await service.logout().catch(() => undefined)
  vi.useRealTimers()
  vi.restoreAllMocks()
  localStorage.clear()
})

const reports = () => vi.mocked(httpPost).mock.calls.map(([, body]) => (body as { type: string }).type)

test.each(['0', 'abc', -5])('%s is no application', id => expect(service.init(id)).rejects.toThrow('positive number'))

test('signing in again asks the service nothing; another user has to start anew', async () => {
  expect(await service.login('me', 'sig')).toEqual({ code: 0, data: { userID: 'me', repeatLogin: true } })
  expect(sdk.login).toHaveBeenCalledTimes(1)
  await expect(service.login('you', 'sig')).rejects.toThrow('未初始化')
  expect([service.currentUserID, service.tim]).toEqual(['', null])
})

test('nothing that an ended session still brings is heard in the next', async () => {
  await service.logout()
  const heard = vi.fn()
  service.addEventListener('messageReceived', heard)
  sdk.tell('MESSAGE_RECEIVED', [{ ID: '1', conversationID: 'C2Cchen', from: 'chen' }])
  expect(heard).not.toHaveBeenCalled()
})

test('a lost connection is tried again after longer and longer waits, ten times', async () => {
  const attempts = [Date.now()]
  sdk.login.mockImplementation(async () => {
    attempts.push(Date.now())
    throw new Error('no answer')
  })
  sdk.breakOff()
  expect(service.isReady).toBe(false)
  await vi.advanceTimersByTimeAsync(300_000)
  const waits = attempts.slice(1).map((time, i) => Math.floor((time - attempts[i]!) / 1000))
  expect(waits).toEqual([2, 3, 4, 6, 10, 15, 22, 30, 30, 30])
  expect(outages).toEqual(['error'])
  sdk.tell('SDK_NOT_READY')
  expect(outages).toEqual(['error', 'max_attempts'])

  // A network that comes back begins anew.
  dispatchEvent(new Event('online'))
  await vi.advanceTimersByTimeAsync(2001)
  expect(attempts).toHaveLength(12)
})

test('what came in while the line was down is read once it is back, not more often than every half minute', async () => {
  const conversations = [{ conversationID: 'C2Cchen' }, { conversationID: 'GROUP5' }]
  sdk.getConversationList.mockResolvedValue({ code: 0, data: { conversationList: conversations } })
  const heard = vi.fn()
  service.addEventListener('conversationListUpdated', heard)
  for (let i = 0; i < 2; i++) {
    sdk.breakOff()
    await vi.advanceTimersByTimeAsync(3000)
  }
  expect(sdk.getMessageList.mock.calls).toMatchObject([[{ conversationID: 'C2Cchen' }], [{ conversationID: 'GROUP5' }]])
  expect(heard.mock.calls).toEqual([[conversations]])
})

test('what one user has missed is no news for the next, who hears of their own at once', async () => {
  const missed = (conversationID: string) => ({ code: 0, data: { conversationList: [{ conversationID }] } })
  sdk.getConversationList.mockResolvedValue(missed('C2Cchen'))
  let answer = () => {}
  sdk.getMessageList.mockReturnValue(new Promise(resolve => (answer = () => resolve({ code: 0, data: { messageList: [] } }))))
  sdk.breakOff()
  await vi.advanceTimersByTimeAsync(3000)
  expect(sdk.getMessageList).toHaveBeenCalled()
  await service.logout()

  const next = fakeSdk()
  next.getConversationList.mockResolvedValue(missed('C2Clin'))
  await service.init('1400')
  await service.login('you', 'sig')
  const heard = vi.fn()
  service.addEventListener('conversationListUpdated', heard)
  next.breakOff()
  await vi.advanceTimersByTimeAsync(3000)
  answer()
  await vi.advanceTimersByTimeAsync(100)
  expect(heard.mock.calls).toEqual([[[{ conversationID: 'C2Clin' }]]])
})

test('a connection that was silent in the background is made anew when somebody needs it', async () => {
  vi.mocked(isAppInFront).mockReturnValue(false)
  await vi.advanceTimersByTimeAsync(60_000)
  expect([service.isReady, service.isAlive()]).toEqual([true, true])
  await vi.advanceTimersByTimeAsync(1)
  expect([service.isReady, service.isAlive()]).toEqual([true, false])
  await service.login('me', 'sig')
  expect(sdk.login).toHaveBeenCalledTimes(2)
  expect(service.isAlive()).toBe(true)
})

test('the connection counts as dead when nothing has proved otherwise for a minute', async () => {
  await vi.advanceTimersByTimeAsync(200_000)
  expect(service.isReady).toBe(true)
  sdk.getConversationList.mockRejectedValue(new Error('no answer'))
  await vi.advanceTimersByTimeAsync(71_000)
  expect(service.isReady).toBe(false)
  await vi.advanceTimersByTimeAsync(3000)
  expect(sdk.login).toHaveBeenCalledTimes(2)
  expect(service.isReady).toBe(true)
})

test('whoever signs in elsewhere is out here until they come back', async () => {
  const heard = vi.fn()
  service.addEventListener('messageReceived', heard, 'page')
  sdk.tell('KICKED_OUT', {})
  sdk.tell('MESSAGE_RECEIVED', [{ ID: '1' }])
  expect(heard).not.toHaveBeenCalled()
  expect([service.tim, service.currentUserID, service.isReady, ...outages]).toEqual([null, '', false, 'kicked_out'])
  expect(service.checkKickedOut()).toBe(true)
  await service.init(1400)
  await service.login('me', 'sig')
  expect(service.checkKickedOut()).toBe(false)
})

test('a sign-out that fails leaves nobody signed in', async () => {
  sdk.logout.mockRejectedValue(Object.assign(new Error('no answer'), { code: 2800 }))
  await expect(service.logout()).rejects.toThrow('no answer')
  expect([service.tim, service.ensureSDKReady()]).toEqual([null, false])
  expect(reports()).toContain('登出')
  expect(await service.logout()).toEqual({ code: 0, data: { logout: 'skipped' } })
})

test('the same listener id replaces, and one that throws stops nobody', () => {
  vi.stubGlobal('reportError', vi.fn())
  const heard: string[] = []
  service.addEventListener('messageRevoked', () => heard.push('old'), 'page')
  service.addEventListener(
    'messageRevoked',
    () => {
      heard.push('new')
      throw new Error('broken page')
    },
    'page',
  )
  service.addEventListener('messageRevoked', () => heard.push('other'))
  service.setEventCallback({ onMessageRevoked: () => heard.push('callback') })
  sdk.tell('MESSAGE_REVOKED', [])
  expect(heard).toEqual(['new', 'other', 'callback'])
  expect(service.removeEventListener('messageRevoked', 'page')).toBe(true)
  expect(service.addEventListener('nothing' as never, () => undefined)).toBeNull()
})
