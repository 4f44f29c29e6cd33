import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { appEvents } from '@/core/events'
import { httpGet } from '@/core/request'
import { clearSessionState, saveLoginTokens } from '@/core/sessionLife'
import { fakeSdk, type FakeSdk } from '@/im/fakeSdk'
import { imService } from '@/im/service'
import { appState } from '@/platform/app'
import { storage } from '@/platform/storage'
import {
  chatUnread,
  conversations,
  deleteConversation,
  groupUnread,
  loadConversations,
  unreadInGroup,
  visibleConversations,
} from './conversationList'

vi.mock('@/core/request', () => ({ httpGet: vi.fn(), httpPost: vi.fn(async () => ({})) }))

const contacts = [
  { userID: 'chen', nickName: '陈静', unreadCount: 1, lastMessageText: '好的' },
  { userID: 'deng', nickName: '邓雅文', relationType: 1 },
]
const serverLists = (rows: object[]) =>
  vi.mocked(httpGet).mockImplementation(async path => ({ code: 200, data: path.includes('recent') ? rows : [] }))

const message = (from: string, more = {}) => ({
  ID: Math.random().toString(),
  conversationID: `C2C${from}`,
  from,
  flow: 'in',
  time: 1_800_000_000,
  type: 'TIMTextElem',
  payload: { text: '在吗' },
  nick: '发信人',
  avatar: '',
  ...more,
})

let sdk: FakeSdk
const signIn = async () => {
  sdk = fakeSdk()
  storage.set('im', { userID: 'me' })
  await imService.init(1400)
  await imService.login('me', 'sig')
  await vi.advanceTimersByTimeAsync(1000)
}
const receive = async (...messages: object[]) => {
  sdk.tell('MESSAGE_RECEIVED', messages)
  await vi.advanceTimersByTimeAsync(200)
}
const rowOf = (id: string) => conversations.rows.find(({ userID }) => userID === id)

beforeEach(async () => {
  vi.useFakeTimers()
  serverLists(contacts)
  await signIn()
})
afterEach(async () => {
  await vi.advanceTimersByTimeAsync(1000)
  await imService.logout()
  clearSessionState()
  localStorage.clear()
  vi.useRealTimers()
})

test('a message changes what was said, and nothing of whom the row is about', async () => {
  await receive(
    message('deng'),
    message('deng'),
    message('me', { conversationID: 'C2Cchen', flow: 'out', type: 'TIMImageElem', payload: {} }),
  )
  expect(rowOf('deng')).toMatchObject({ name: '邓雅文', relationType: 1, unread: 2, preview: '在吗' })
  expect(rowOf('chen')).toMatchObject({ name: '陈静', unread: 1, preview: '[图片]' })
  expect(visibleConversations.value.map(({ userID }) => userID)).toEqual(['chen'])
  expect(chatUnread.value).toBe(3)
})

test('somebody new comes first, and the server is asked how the user has met them', async () => {
  serverLists([...contacts, { userID: 'han', nickName: '韩嘉树', relationType: 2 }])
  await receive(message('han'))
  expect(conversations.rows[0]).toMatchObject({ userID: 'han', name: '发信人', unread: 1, relationType: 0 })
  await vi.advanceTimersByTimeAsync(1000)
  expect(rowOf('han')).toMatchObject({ name: '韩嘉树', unread: 1, relationType: 2 })
})

test('a message that was read at once is not unread, and the next sign-in hears messages too', async () => {
  sdk.tell('MESSAGE_RECEIVED', [message('chen')])
  appEvents.emit('conversation-read', { conversationID: 'C2Cchen' })
  await vi.advanceTimersByTimeAsync(200)
  expect(rowOf('chen')).toMatchObject({ unread: 0, preview: '在吗' })
  await imService.logout()
  serverLists([])
  await signIn()
  await receive(message('chen'))
  expect(rowOf('chen')?.unread).toBe(1)
})

test('neither a late list nor news from before the sign-out reach the next user', async () => {
  let answer: (lists: object) => void = () => {}
  vi.mocked(httpGet).mockReturnValue(new Promise(resolve => (answer = resolve)))
  const loading = loadConversations()
  sdk.tell('MESSAGE_RECEIVED', [message('han')])
  clearSessionState()
  saveLoginTokens({ clientAccountId: 2, satoken: 'token of 2' })
  answer({ code: 200, data: contacts })
  await vi.advanceTimersByTimeAsync(1000)
  await loading
  expect([conversations.rows, chatUnread.value]).toEqual([[], 0])
})

test('the list opens from what the phone remembers, and stays when the server fails', async () => {
  appState.emit('hide')
  const remembered = storage.get('conversationList_me')
  clearSessionState()
  expect(conversations.rows).toEqual([])
  storage.set('im', { userID: 'me' })
  storage.set('conversationList_me', remembered)
  vi.mocked(httpGet).mockRejectedValue({ statusCode: 502 })
  const loading = loadConversations()
  expect(conversations.rows).toHaveLength(2)
  await loading
  expect(conversations.rows).toHaveLength(2)
})

test('the list of an older version opens too', async () => {
  clearSessionState()
  storage.set('conversationList', [{ id: 'C2Cchen', conversationID: 'C2Cchen', name: '陈静', time: '2026-03-02T01:30:00.000Z' }])
  const loading = loadConversations()
  expect(conversations.rows).toMatchObject([{ userID: 'chen', name: '陈静', unread: 0, time: Date.UTC(2026, 2, 2, 1, 30) }])
  await loading
})

test.each([
  [25001, 1],
  [2800, 2],
])('a deletion that the service refuses with %s leaves %s rows', async (code, count) => {
  sdk.deleteConversation.mockRejectedValue(Object.assign(new Error('refused'), { code }))
  await deleteConversation('C2Cdeng').catch(() => undefined)
  expect(conversations.rows).toHaveLength(count)
})

test('what is deleted while the list is on its way stays away', async () => {
  let answer!: (lists: object) => void
  vi.mocked(httpGet).mockReturnValue(new Promise(resolve => (answer = resolve)))
  const loading = loadConversations()
  // Its last message has come, and is not listed yet.
  sdk.tell('MESSAGE_RECEIVED', [message('deng')])
  await deleteConversation('C2Cdeng')
  answer({ code: 200, data: contacts })
  await loading
  await vi.advanceTimersByTimeAsync(200)
  expect(rowOf('deng')).toBeUndefined()
})

test('a deleted conversation comes back with its next message, whatever the server goes on listing', async () => {
  await deleteConversation('C2Cchen')
  const moment = Date.now() / 1000
  for (const [news, isBack] of [
    [{ MsgTime: moment - 60 }, false],
    [{ MsgTime: moment - 60, unreadCount: 0 }, false],
    // No time is told.
    [{ unreadCount: 0 }, false],
    [{ MsgTime: moment + 60 }, true],
  ] as const) {
    serverLists([{ ...contacts[0], ...news }])
    await loadConversations()
    expect(!!rowOf('chen')).toBe(isBack)
  }

  await deleteConversation('C2Cchen')
  // The server's clock is behind the phone's.
  serverLists([{ ...contacts[0], MsgTime: moment - 60 }])
  await receive(message('chen', { time: moment - 60 }))
  clearSessionState()
  storage.set('im', { userID: 'me' })
  await loadConversations()
  expect(rowOf('chen')).toBeDefined()
})

test('what is unread in a deleted conversation no longer counts, though the chat service still has it', async () => {
  const time = 1_800_000_000
  const list = [{ conversationID: 'C2Cchen', unreadCount: 2, lastMessage: { lastTime: time } }]
  sdk.getConversationList.mockResolvedValue({ code: 0, data: { conversationList: list } })
  await loadConversations()
  expect(storage.get('tabbarUnreadCount')).toBe(2)
  appEvents.emit('im-conversation-removed', { conversationID: 'C2Cchen' })
  await loadConversations()
  expect(storage.get('tabbarUnreadCount')).toBe(0)
})

test('a group that is made while the list is on its way is listed too', async () => {
  let answer!: (lists: object) => void
  vi.mocked(httpGet).mockReturnValue(new Promise(resolve => (answer = resolve)))
  const loading = loadConversations()
  appEvents.emit('group-created', { groupID: '77' })
  answer({ code: 200, data: [] })
  vi.mocked(httpGet).mockImplementation(async path => ({ code: 200, data: path.includes('group') ? [{ GroupId: '77' }] : [] }))
  await loading
  await vi.advanceTimersByTimeAsync(0)
  expect(conversations.rows.map(({ conversationID }) => conversationID)).toContain('GROUP77')
})

test('a group counts under either form of its id, and no longer once the user was taken out', async () => {
  const groups = (data: object[]) =>
    vi.mocked(httpGet).mockImplementation(async path => ({ code: 200, data: path.includes('group') ? data : contacts }))
  await receive(message('chen', { conversationID: 'GROUP77' }))
  groups([{ GroupId: '@TGS#77', Name: '铝材' }])
  await loadConversations()
  expect([unreadInGroup('@TGS#77'), groupUnread.value]).toEqual([1, 1])
  groups([])
  await loadConversations()
  expect(groupUnread.value).toBe(0)
})

test('an answer that never comes ends as a failure, and holds up nobody who signs in next', async () => {
  clearSessionState()
  vi.mocked(httpGet).mockReturnValue(new Promise(() => {}))
  void loadConversations()
  clearSessionState()
  serverLists(contacts)
  await loadConversations()
  expect(conversations.rows).toHaveLength(2)

  clearSessionState()
  vi.mocked(httpGet).mockReturnValue(new Promise(() => {}))
  void loadConversations()
  expect(conversations.loading).toBe(true)
  await vi.advanceTimersByTimeAsync(15_000)
  expect([conversations.loading, conversations.failed]).toEqual([false, true])
})
