import { expect, test } from 'vitest'
import type { GroupMember, SystemNotice } from '@/api/im'
import { idInCode, lookUpFailure } from './addFriend/lookUp'
import { groupNameProblem, removalProblem } from './groupManage/rights'
import { readHireChat } from './hiresMessage/hireChats'
import { noticeUrl } from './systemMessage/notices'

test.each([
  ['userID=13700010001&from=qr', '13700010001'],
  ['13700010001', '13700010001'],
  ['https://app.example.com/add?userID=13700010001', '13700010001'],
  ['你好', undefined],
])('the code %s names %s', (code, id) => expect(idInCode(code)).toBe(id))

test.each([
  [{ ErrorCode: 70107, ErrorInfo: 'x' }, '该用户不存在'],
  [{ ErrorInfo: 'Invalid_To_Account' }, '该用户不存在'],
  [{ msg: '查询过于频繁' }, '查询过于频繁'],
  [{ statusCode: 500, data: '' }, '请求失败'],
  [{}, '未找到该用户'],
])('%j is told as %s', (failure, text) => expect(lookUpFailure(failure)).toBe(text))

const member = (id: string, role: GroupMember['role']) => ({ id, role }) as GroupMember
test.each([
  ['Owner', 'Admin', undefined],
  ['Admin', 'Member', undefined],
  ['Admin', 'Admin', '只有群主可以删除管理员'],
  ['Admin', 'Owner', '不能删除群主'],
  ['Member', 'Member', '无权限移除该成员'],
] as const)('%s removes %s: %s', (mine, theirs, problem) =>
  expect(removalProblem(member('b', theirs), member('a', mine))).toBe(problem),
)

test.each([
  ['华东_Al2', undefined],
  ['群', '群聊名称长度为2-20个字'],
  ['华东-铝材', '仅限中文、字母、数字和下划线'],
])('%s as the name of a group: %s', (name, problem) => expect(groupNameProblem(name)).toBe(problem))

test.each([
  ['GENERATE_EXECUTE_RECORD_DETAIL', { id: 5 }, 'executeRecordDetail?taskId=5'],
  ['GENERATE_CREDIT_REPORT_DETAIL', { esId: 'e1', id: 5 }, 'creditDetail?companyId=e1'],
  ['ENTERPRISE_JOIN_APPLY_AUDIT_DETAIL', { joinApplyId: 57, id: 5 }, 'joinEnterpriseReview?id=57'],
  ['ENTERPRISE_JOIN_APPLY_AUDIT_DETAIL', {}, 'joinEnterpriseReview'],
  ['APPLY_PERSON_IDENTITY_AUTH', { id: 5 }, 'Identity'],
  ['toString', {}, undefined],
])('the notice %s with %j leads to %s', (pageCode, pageParams, end) =>
  expect(
    noticeUrl({ pageCode, pageParams } as unknown as SystemNotice)
      ?.split('/')
      .at(-1),
  ).toBe(end),
)

test('a talk about a job is read from what the server has, and needs somebody', () => {
  const talk = readHireChat({ toAccount: 'deng', MsgTime: '2026-03-02 09:30', message: '在吗' })
  expect(talk).toMatchObject({ conversationID: 'C2Cdeng', name: 'deng', preview: '在吗' })
  expect(readHireChat({ nickName: '没有账号' })).toBeUndefined()
})
