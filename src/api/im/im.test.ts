import { afterEach, expect, test, vi } from 'vitest'
import { httpGet, httpPost } from '@/core/request'
import { storage } from '@/platform/storage'
import * as imApi from '.'

vi.mock('@/core/request', () => ({ httpGet: vi.fn(), httpPost: vi.fn() }))
afterEach(() => {
  vi.resetAllMocks()
  localStorage.clear()
})

test.each([
  [{ data: true }, true],
  [{ result: { isAdded: 1 } }, true],
  [{ data: { exist: false } }, false],
  [{ data: { rows: [{}] } }, true],
  [{ data: [] }, false],
  [true, true],
])('%j says whether two people have met', async (answer, isKnown) => {
  vi.mocked(httpPost).mockResolvedValue(answer)
  expect(await imApi.getUserRelation({ userId: 'a', targetUserId: 'b', relationType: 1 })).toBe(isKnown)
})

test.each([
  [{ code: '200' }, true],
  [{ success: true }, true],
  [{ ActionStatus: 'OK' }, true],
  [{ status: 0 }, true],
  [{ msg: '操作成功' }, true],
  [{ ActionStatus: 'FAIL', ErrorInfo: 'no' }, false],
  [{}, false],
])('%j is an answer of success: %s', async (answer, isSuccess) => {
  vi.mocked(httpGet).mockResolvedValue(answer)
  const done = imApi.createGroup({ groupId: '12', groupName: 'A&B', memberIds: ['a', 'b'] })
  await (isSuccess ? expect(done).resolves.toBe('12') : expect(done).rejects.toEqual(answer))
})

test('requests name the other person, whoever asked', async () => {
  storage.set('im', { userID: 'me' })
  const row = { id: 3, fromAccount: 'chen', toAccount: 'me', nickName: '陈静', msg: '你好', status: 'Pending' }
  vi.mocked(httpGet).mockResolvedValue({ data: [row] })
  const request = { id: '3', greeting: '你好', status: 'pending' }
  expect(await imApi.getFriendRequests()).toMatchObject([{ ...request, person: { id: 'chen', name: '陈静' } }])
  vi.mocked(httpGet).mockResolvedValue({ data: [{ ...row, fromAccount: 'me', toAccount: 'chen', status: 'Lost' }] })
  expect(await imApi.getMyFriendRequests()).toMatchObject([{ person: { id: 'chen' }, status: '' }])
})

test.each([
  [
    {
      data: {
        GroupType: 'task',
        GroupInfo: [{ GroupId: '@TGS#5', Name: '样板', MemberList: [{ Member_Account: 'a', Role: 'OWNER' }] }],
      },
    },
  ],
  [{ GroupType: 'Task', GroupInfo: { Name: '样板' }, MemberList: [{ userID: 'a', role: 'owner' }] }],
])('%j tells of a group and its members', async answer => {
  vi.mocked(httpGet).mockResolvedValue(answer)
  expect(await imApi.getGroupInfo('@TGS#5')).toMatchObject({
    group: { id: '@TGS#5', name: '样板', kind: 'Task', avatar: expect.stringContaining('task_avatar') },
    members: [{ id: 'a', name: 'a', role: 'Owner' }],
  })
  expect(httpGet).toHaveBeenCalledWith('/client/im/group/info', { groupId: '5' }, expect.anything())
})

test('somebody whom the chat service does not know cannot be looked up', async () => {
  const found = { To_Account: 'chen', ResultCode: 0, ProfileItem: [{ Tag: 'Tag_Profile_IM_Nick', Value: '陈静' }] }
  vi.mocked(httpGet).mockResolvedValue({ ActionStatus: 'OK', UserProfileItem: [found] })
  expect(await imApi.getPortrait('138')).toMatchObject({ id: 'chen', name: '陈静' })
  vi.mocked(httpGet).mockResolvedValue({ ActionStatus: 'OK', UserProfileItem: [{ ResultCode: 70107, ResultInfo: 'none' }] })
  await expect(imApi.getPortrait('138')).rejects.toEqual({ ErrorCode: 70107, ErrorInfo: 'none' })
})
