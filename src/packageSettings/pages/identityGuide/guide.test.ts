import { expect, test, vi } from 'vitest'
import { httpGet, httpPost } from '@/core/request'
import { storage } from '@/platform/storage'
import { guideText, proveIdentity, selectIdentity } from './guide'

vi.mock('@/core/request', () => ({ httpGet: vi.fn(), httpPost: vi.fn() }))

test('the server hears of an identity once, and again when any of it has changed', async () => {
  const select = (identityType: string) => selectIdentity({ identityType, organizationName: '', position: '' })
  vi.mocked(httpPost).mockResolvedValue({ code: 200, data: 5 })
  for (const type of ['高管', '高管', '员工']) await select(type)
  expect(httpPost).toHaveBeenCalledTimes(2)
  // A success that names none leaves the one before.
  vi.mocked(httpPost).mockResolvedValue({ code: 200, msg: '操作成功' })
  await expect(select('股东')).rejects.toThrow()
  expect(guideText('identityTypeId')).toBe('5')
})

test('the same proof goes out again once the server has turned it down', async () => {
  vi.mocked(httpPost).mockClear().mockResolvedValue({ code: 200 })
  storage.set('identityTypeId', 5)
  const proofs = [{ url: 'a.png', size: 1 }]
  for (const [verifyStatus, sent] of [
    ['未认证', 1],
    ['审核中', 1],
    ['已驳回', 2],
  ] as const) {
    vi.mocked(httpGet).mockResolvedValue({ code: 200, data: [{ personIdentityItemId: 5, verifyStatus }] })
    await proveIdentity(proofs)
    expect(httpPost).toHaveBeenCalledTimes(sent)
  }
})
