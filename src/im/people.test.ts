/*
 * Runs the real service, friend names and relations against a fake SDK, mocked HTTP calls and a
 * fake clock. Before each test the user 'me' signs in and the server answers with empty successes;
 * a test then overrides only what it is about. The remembered blocks and meetings in the relations
 * module outlive a sign-out, so a new test that touches them should use ids of its own.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { httpGet, httpPost } from '@/core/request'
import { clearSessionState } from '@/core/sessionLife'
import { storage } from '@/platform/storage'
import { fakeSdk, type FakeSdk } from './fakeSdk'
import { callFriend, listFriends, remarkFor } from './friendNames'
import { blockBetween, ensureChatRelation, sendFriendRequest, setBlocked } from './relations'
import { imService as service } from './service'

// Vitest hoists this above the imports, so the modules under test already load with the mocks.
vi.mock('@/core/request', () => ({ httpGet: vi.fn(), httpPost: vi.fn() }))

let sdk: FakeSdk
beforeEach(async () => {
  // Comes first, so that times read and timers set during init and login follow the test's clock.
  vi.useFakeTimers()
  sdk = fakeSdk()
  storage.set('im', { userID: 'me' })
  vi.mocked(httpGet).mockResolvedValue({ code: 200, data: [] })
  vi.mocked(httpPost).mockResolvedValue({ ActionStatus: 'OK' })
  await service.init(1400)
  await service.login('me', 'sig')
})
afterEach(async () => {
  // The service is one shared object, so it has to be signed out for the next test to start
  // afresh.
  await service.logout()
  vi.useRealTimers()
  // Takes the implementations away as well, which is why beforeEach sets them every time.
  vi.resetAllMocks()
})

test('the server knows the friends whom the chat service does not', async () => {
  vi.mocked(httpGet).mockResolvedValue({
    data: [{ id: 7 }, { userID: 'chen', nickName: '陈静', image: 'http://a/b.png', remark: '谷禾' }],
  })
  // The SDK names no friends here, so the server's list counts. The first row has only a numeric
  // id, which becomes a string and serves as the name.
  expect(await service.getFriendList()).toMatchObject([
    { id: '7', name: '7', avatar: '' },
    { id: 'chen', name: '陈静', avatar: 'http://a/b.png', remark: '谷禾' },
  ])
  // Once the SDK names a single friend, its list is used alone and nothing of the server's is
  // merged in.
  sdk.getFriendList.mockResolvedValue({ code: 0, data: [{ userID: 'lu', profile: { nick: '陆文竹' } }] })
  expect(await service.getFriendList()).toMatchObject([{ id: 'lu', name: '陆文竹' }])
})

test('friends go by the names that were given last, and by none for the next user', async () => {
  const list = (remark: string) => ({ code: 200, data: [{ userID: 'chen', remark }] })
  vi.mocked(httpGet).mockResolvedValueOnce(list('小陈'))
  await listFriends()
  // The rename happens while the list is on its way, so the answer still carries the old remark
  // and must not overwrite the newer one.
  vi.mocked(httpGet).mockImplementationOnce(async () => {
    await callFriend('chen', '陈总')
    return list('小陈')
  })
  await listFriends()
  expect(remarkFor('chen')).toBe('陈总')
  clearSessionState()
  expect(remarkFor('chen')).toBe('')
})

test.each([
  [401, '登录已过期，请重新登录'],
  [404, '好友功能暂不可用'],
  [502, '服务器繁忙，请稍后重试'],
  [undefined, '获取好友列表失败'],
])('a friend list that fails with %s says %s', async (statusCode, message) => {
  vi.mocked(httpGet).mockRejectedValue({ statusCode })
  await expect(service.getFriendList()).rejects.toEqual({ message })
})

test('a large group is read to its last member, its owner first', async () => {
  // The owner is the very last entry, so they can lead the result only if every page was read
  // before sorting.
  const everyone = Array.from({ length: 230 }, (_, i) => ({ userID: `u${i}`, role: i === 229 ? 'Owner' : 'Member' }))
  sdk.getGroupMemberList.mockImplementation(async ({ count, offset }) => ({
    code: 0,
    data: { memberList: everyone.slice(offset, offset + count) },
  }))
  const members = await service.getGroupMembers('5')
  expect([members.length, members[0]!.id]).toEqual([230, 'u229'])
})

test('a search is remembered for five minutes, also when it found nobody', async () => {
  const times = () => sdk.getUserProfile.mock.calls.length
  sdk.getUserProfile.mockResolvedValue({ code: 0, data: [{ userID: 'chen', nick: '陈静' }] })
  expect(await service.searchUser('chen')).toMatchObject([{ id: 'chen', name: '陈静' }])
  await service.searchUser('chen')
  expect(times()).toBe(1)
  // Skips the remembered answer but stores the new one, so the five minutes start again here.
  await service.searchUser('chen', { forceRefresh: true })
  expect(times()).toBe(2)
  // Exactly five minutes is already too old, since a finding must be younger than that.
  vi.advanceTimersByTime(300_000)
  sdk.getUserProfile.mockRejectedValue(Object.assign(new Error('unknown'), { code: 70107 }))
  expect(await service.searchUser('chen')).toEqual([])
  await service.searchUser('chen')
  expect(times()).toBe(3)
  // Another id is needed here, as 'chen' would still be answered from the cache.
  sdk.getUserProfile.mockRejectedValue(Object.assign(new Error('offline'), { code: 2800 }))
  await expect(service.searchUser('lu')).rejects.toThrow('网络异常')
})

test('who has blocked whom is asked once in a while, and known at once after the user’s own change', async () => {
  // Only questions asked from lu's side get a yes: lu has blocked the user, and nobody else has
  // blocked anybody.
  vi.mocked(httpGet).mockImplementation(async (_, query) => ({
    data: { isBack: Number((query as { fromAccount: string }).fromAccount === 'lu') },
  }))
  const found = []
  // The first lu and the first chen cost two requests each, one per direction. The second chen
  // costs none, the second lu one, because a yes from the other side is asked again: five in all.
  for (const id of ['lu', 'chen', 'chen', 'lu']) found.push(await blockBetween(id))
  expect(found).toEqual(['theirs', undefined, undefined, 'theirs'])
  // Only whether the block has ended is asked again.
  expect(httpGet).toHaveBeenCalledTimes(5)
  await expect(sendFriendRequest('lu')).rejects.toThrow('对方已将您加入黑名单')

  await setBlocked('chen', true)
  expect(await blockBetween('chen')).toBe('mine')
  await expect(sendFriendRequest('chen')).rejects.toThrow('您已将对方加入黑名单')
  // At 15 seconds the remembered block has run out, and the mocked server, which never learned of
  // it, is asked again.
  vi.advanceTimersByTime(15_000)
  expect(await blockBetween('chen')).toBeUndefined()
})

test('a refused friend request says why', async () => {
  // The refusal comes in a resolved answer, so success has to be read from ActionStatus.
  vi.mocked(httpPost).mockResolvedValue({ ActionStatus: 'FAIL', ErrorInfo: '对方已经是您的好友' })
  await expect(sendFriendRequest('song')).rejects.toMatchObject({ ErrorInfo: '对方已经是您的好友' })
})

test('a meeting over a job is kept once and only as the first, others before every message', async () => {
  const kept = () => vi.mocked(httpPost).mock.calls.filter(([path]) => path.endsWith('/add')).length
  vi.mocked(httpPost).mockImplementation(async path => (path.endsWith('/check') ? { data: false } : {}))
  const candidate = { userID: 'deng', relationType: 1, fromTalentHireChat: true, currentUserUsername: '138' }
  // The first call finds neither messages nor a record and adds one; the second is stopped by the
  // remembered meeting.
  await ensureChatRelation(candidate)
  await ensureChatRelation(candidate)
  // One earlier message is enough for the talk to count as known, so nothing is added for han.
  sdk.getMessageList.mockResolvedValue({ code: 0, data: { messageList: [{}] } })
  await ensureChatRelation({ ...candidate, userID: 'han' })
  expect(kept()).toBe(1)
  // Each 2 is added without a check, which brings the count from one to three; 0 means no relation
  // and returns at once.
  for (const relationType of [2, 2, 0]) await ensureChatRelation({ userID: 'han', relationType })
  expect(kept()).toBe(3)
})
