import { expect, test, vi } from 'vitest'
import { httpPost } from '@/core/request'
import { guideText, selectIdentity } from './guide'

vi.mock('@/core/request', () => ({ httpPost: vi.fn() }))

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
