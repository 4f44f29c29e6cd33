/*
 * Checks how messages are sent, revoked, counted, announced and previewed. Before each test a new
 * service is signed in as `me` over a fake SDK, and a listener gathers in `heard` what pages would
 * hear. Tests call the service or set off events with `sdk.tell`, then look at `heard`, the global
 * notices and the calls that were recorded. HTTP requests, the current page and whether the app is
 * in front are mocked.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { clearGlobalNotices, globalNotices } from '@/core/notices'
import { httpGet, httpPost } from '@/core/request'
import { isAppInFront } from '@/platform/app'
import { currentRoute } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { fakeSdk, type FakeSdk } from './fakeSdk'
import { validateUserID } from './messages'
import { messagePreview } from './preview'
import type { ImMessage } from './sdk'
import { createImService, type ImService } from './service'

vi.mock('@/core/request', () => ({ httpGet: vi.fn(async () => ({})), httpPost: vi.fn(async () => ({})) }))
vi.mock('@/platform/app', async load => ({ ...(await load<object>()), isAppInFront: vi.fn(() => true) }))
vi.mock('@/platform/pages', async load => ({ ...(await load<object>()), currentRoute: vi.fn(() => 'pages/news/news') }))

let sdk: FakeSdk
let service: ImService
const heard: unknown[] = []

beforeEach(async () => {
  storage.set('authToken', 'token')
  // Has to come before `init`, or the service would be given the SDK of the test before.
  sdk = fakeSdk()
  service = createImService()
  await service.init(1400)
  await service.login('me', 'sig')
  heard.length = 0
  // Spread, so `heard` holds single messages and its length counts them, not the events.
  service.addEventListener('messageReceived', messages => heard.push(...messages))
})
afterEach(async () => {
  await service.logout()
  clearGlobalNotices()
  // Only the calls are forgotten. Return values such as the route stay until a test sets others.
  vi.clearAllMocks()
})

// Spaces are trimmed before the checks, so three of them count as empty; 33 characters are one too
// many.
test.each([
  ['  lin_1 ', { valid: true, userID: 'lin_1' }],
  ['   ', { valid: false, error: '用户ID不能为空' }],
  ['x'.repeat(33), { valid: false, error: '用户ID长度必须在1-32个字符之间' }],
  ['lin.1', { valid: false, error: '用户ID格式无效，只能包含字母、数字、下划线和连字符' }],
])('%j as the id of somebody', (id, answer) => expect(validateUserID(id)).toEqual(answer))

test('a text goes out whether or not the other one is online, and is not told to the pages', async () => {
  vi.mocked(httpGet).mockRejectedValue(new Error('no answer'))
  const { data } = await service.sendTextMessage(' chen ', 'C2C', '你好')
  expect(data.message).toMatchObject({ to: 'chen', payload: { text: '你好' } })
  expect(heard).toEqual([])
  // The dot is allowed in a group's id; this format is asked of persons only.
  await service.sendTextMessage('a.group', 'GROUP', '大家好')
  await expect(service.sendTextMessage('a.person', 'C2C', '你好')).rejects.toThrow('格式无效')
})

test('a picture that was sent comes back to the pages at once, without a notice', async () => {
  await service.sendImageMessage('chen', 'C2C', { path: 'file:///files/a.png', name: 'a.png', size: 1, type: 'image/png' })
  expect(heard).toMatchObject([{ flow: 'out', type: 'TIMImageElem' }])
  expect(globalNotices.value).toEqual([])
})

test('a message whose answer was lost goes out again as the same one', async () => {
  sdk.sendMessage.mockRejectedValueOnce(Object.assign(new Error('网络异常'), { code: 2800 }))
  // The caller gives the id again with the retry, so the SDK gets `5-a` both times.
  await expect(service.sendTextMessage('chen', 'C2C', '你好', '5-a')).rejects.toThrow('网络异常')
  await service.sendTextMessage('chen', 'C2C', '你好', '5-a')
  expect(sdk.sendMessage.mock.calls.map(([{ ID }]) => ID)).toEqual(['5-a', '5-a'])
})

test('a refused identity is told in other words, and the app still knows it by its code', async () => {
  sdk.sendMessage.mockRejectedValue(Object.assign(new Error('Invalid sender or receiver identifier'), { code: 20003 }))
  const failure = await service.sendTextMessage('chen', 'C2C', '你好').catch(error => error)
  expect(failure).toMatchObject({ code: 20003, message: '发送失败：接收者ID无效或当前用户未登录' })
  // Newest call first: the account import was posted last and the report before it. `toReversed`
  // copies, so the recorded calls keep their order.
  const [[path], [, report]] = vi.mocked(httpPost).mock.calls.toReversed() as [[string], [string, object]]
  expect(path).toBe('/client/im/accountimportbyimid?username=chen')
  expect(report).toMatchObject({ id: 'me', type: '发送文字消息的时候', log: expect.stringContaining('20003') })
})

test('only a message of the last two minutes is asked back', async () => {
  // `time` counts in seconds, and 121 of them are one more than the limit.
  const message = { ID: '1', conversationID: 'C2Cchen', time: Date.now() / 1000 - 121 } as ImMessage
  await expect(service.revokeMessage(message)).rejects.toThrow('超过2分钟')
})

// Each row is a shape in which the count may come; the last holds no number and gives 0.
test.each([
  [7, 7],
  [{ code: 0, data: 7 }, 7],
  [{ data: { totalUnreadCount: 7 } }, 7],
  [{ data: { unreadCount: 7 } }, 7],
  [{ totalUnreadCount: 7 }, 7],
  [{ code: 0, data: {} }, 0],
])('%j says how many messages are unread', async (answer, count) => {
  sdk.getTotalUnreadMessageCount.mockResolvedValue(answer)
  expect(await service.getTotalUnreadMessageCount()).toMatchObject({ code: 0, data: count })
})

test('nothing is unread without a connection, and lists follow what was read', async () => {
  const lists = vi.fn()
  service.addEventListener('conversationListUpdated', lists)
  await service.markConversationAsRead('C2Cchen')
  // `markConversationAsRead` answers before the lists are fetched, so the test has to wait for
  // them.
  await vi.waitFor(() => expect(lists).toHaveBeenCalledWith({ conversationList: [] }))
  sdk.breakOff()
  expect(await service.getTotalUnreadMessageCount()).toEqual({ code: 0, data: 0 })
  await expect(service.markConversationAsRead('C2Cchen')).rejects.toThrow('未就绪')
})

const incoming = { ID: '9', from: 'chen', flow: 'in', nick: '陈静', type: 'TIMTextElem', payload: { text: '在吗' } }

// The page decides about the notice, not its package: `myBusinessCard` shows it, `chatDetail` does
// not. The user's own message shows none even where another's would. Pages hear of the message in
// every row.
test.each([
  ['pages/news/news', {}, ['陈静：在吗']],
  ['packageChat/pages/myBusinessCard', {}, ['陈静：在吗']],
  ['packageChat/pages/chatDetail', {}, []],
  ['packageChat/pages/friendDetailMore', {}, []],
  // Written on another phone of the user's.
  ['pages/news/news', { from: 'me', flow: 'out' }, []],
])('on %s %j shows %j', (route, message, notices) => {
  vi.mocked(currentRoute).mockReturnValue(route)
  sdk.tell('MESSAGE_RECEIVED', [{ ...incoming, ...message }])
  expect(globalNotices.value.map(({ name }) => name)).toEqual(notices)
  expect(heard).toHaveLength(1)
})

test('what was read needs no notice any longer', async () => {
  vi.mocked(currentRoute).mockReturnValue('pages/news/news')
  // The notice is found again by this id, which `incoming` lacks.
  sdk.tell('MESSAGE_RECEIVED', [{ ...incoming, conversationID: 'C2Cchen' }])
  expect(globalNotices.value).toHaveLength(1)
  await service.markConversationAsRead('C2Cchen')
  expect(globalNotices.value).toEqual([])
})

test('in the background messages leave no notice', () => {
  // Holds for one question only, after which the app is in front again.
  vi.mocked(isAppInFront).mockReturnValueOnce(false)
  sdk.tell('MESSAGE_RECEIVED', [incoming])
  expect(globalNotices.value).toEqual([])
})

// A text, or the description of a custom message, wins where there is one; otherwise a label for
// the type is shown. Both spellings are read, `payload` as well as `MsgContent`, and an unknown
// type or no message at all ends as `[消息]`.
test.each([
  [{ type: 'TIMTextElem', payload: { text: '好' } }, '好'],
  [{ type: 'TIMTextElem', payload: {} }, '[文本消息]'],
  [{ type: 'TIMVideoFileElem', payload: { videoUrl: 'https://a' } }, '[视频]'],
  [{ type: 'TIMCustomElem', payload: { data: '{}', description: '[名片] 陈静' } }, '[名片] 陈静'],
  [{ type: 'TIMCustomElem', payload: { data: '{}' } }, '[自定义消息]'],
  [{ MsgBody: [{ MsgType: 'TIMImageElem', MsgContent: {} }] }, '[图片]'],
  [{ MsgType: 'TIMTextElem', MsgContent: { Text: '好' } }, '好'],
  [{ type: 'TIMNewElem' }, '[消息]'],
  [undefined, '[消息]'],
])('%j reads %s in a list', (message, text) => expect(messagePreview(message)).toBe(text))
