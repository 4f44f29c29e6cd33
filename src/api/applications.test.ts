import { expect, test, vi } from 'vitest'
import { httpDelete, httpGet, httpPost } from '@/core/request'
import { clearCandidateData } from './applications'

vi.mock('@/core/request', () => ({ httpDelete: vi.fn(), httpGet: vi.fn(), httpPost: vi.fn(), httpPut: vi.fn() }))

test('all is removed in the end, though the line broke after the first half, which the server then refuses', async () => {
  vi.mocked(httpGet).mockResolvedValue({ code: 200, data: [{ id: 1 }] })
  const refusal = { code: 500, msg: '简历正被使用' }
  vi.mocked(httpPost).mockResolvedValue({ code: 200 }).mockRejectedValueOnce(refusal)
  await expect(clearCandidateData()).rejects.toBe(refusal)
  expect(httpDelete).not.toHaveBeenCalled()

  vi.mocked(httpDelete).mockRejectedValueOnce(new Error())
  await expect(clearCandidateData()).rejects.toThrow()
  vi.mocked(httpPost).mockRejectedValueOnce({ code: 500, msg: '暂无简历' })
  await clearCandidateData()
  expect(httpDelete).toHaveBeenCalledTimes(2)
})
