import { expect, test, vi } from 'vitest'
import { httpGet, httpPost, httpPut } from '@/core/request'
import { countFilledModules, CREDIT_RECORDS, creditModuleBadge, creditModuleVerifyState } from './credit'
import { readBusinessInfo } from './enterprises'

vi.mock('@/core/request', () => ({ httpGet: vi.fn(), httpPost: vi.fn(), httpPut: vi.fn(), httpDelete: vi.fn() }))

test.each([
  [{ countText: ' ', dataCount: '3' }, '3人'],
  [{ countText: '2项', dataCount: 0 }, '2项'],
  [{ dataCount: 0, content: '三位股东' }, '未填'],
  [{ content: '三位股东' }, '三位股东'],
  [{}, '未填'],
])('a part with %j holds %s', (entry, badge) => expect(creditModuleBadge('{count}人', entry)).toBe(badge))

test.each([
  [{ verifyStatus: 0 }, 'pending'],
  [{ auditStatus: '2', hasPendingVerify: true }, 'fail'],
  [{ verifyResult: 'APPROVED' }, 'pass'],
  [{ verifyStatus: 'success', hasPendingVerify: true }, 'pending'],
  [{ verifyPass: false }, 'fail'],
  [{}, 'pass'],
])('the verification of a part with %j: %s', (entry, state) => expect(creditModuleVerifyState(entry)).toBe(state))

test('parts that the server does not mention are not filled in', async () => {
  vi.mocked(httpGet).mockResolvedValueOnce({ code: 200, data: { executiveTeam: { dataCount: 2 } } })
  expect(await countFilledModules('7')).toBe(1)
  vi.mocked(httpGet).mockResolvedValueOnce({ code: 200 })
  expect(await countFilledModules('7')).toBe(0)
})

test('a new record names its company, a stored one itself, and ids that no number can hold stay whole', async () => {
  await CREDIT_RECORDS.exec.create('70 1', { name: '周一恒' })
  expect(httpPost).toHaveBeenCalledWith('/client/creditinvestigation/executiveteam', { name: '周一恒', id: '70 1' })
  for (const [records, id, sent] of [
    [CREDIT_RECORDS.exec, '42', 42],
    [CREDIT_RECORDS.deed, '42', '42'],
    [CREDIT_RECORDS.exec, '9007199254740993', '9007199254740993'],
  ] as const) {
    await records.update(id, {})
    expect(httpPut).toHaveBeenLastCalledWith(expect.stringMatching(new RegExp(`/${id}$`)), { id: sent })
  }
})

test('the register names the same thing in several ways', () => {
  const info = readBusinessInfo({
    companyName: 'null',
    name: ' 北程科技 ',
    unifiedSocialCreditCode: '9133',
    communicationAddress: '滨江大道 1 号\t ；科技园 8 幢;2 楼',
    status: 'undefined',
  })
  expect(info).toMatchObject({ companyName: '北程科技', creditCode: '9133', businessStatus: '', legalPerson: '' })
  expect(info.officeAddress).toBe('滨江大道 1 号\n科技园 8 幢;2 楼')
})
