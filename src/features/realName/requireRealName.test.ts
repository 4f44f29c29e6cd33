import { beforeEach, expect, test, vi } from 'vitest'
import { httpGet } from '@/core/request'
import { clearSessionState } from '@/core/sessionLife'
import { showToast } from '@/platform/feedback'
import { storage } from '@/platform/storage'
import { realNamePrompt, requireRealNameForPublish } from './requireRealName'

vi.mock('@/core/request', () => ({ httpGet: vi.fn() }))
vi.mock('@/platform/feedback', async original => ({ ...(await original<object>()), showToast: vi.fn() }))

const verified = { realName: '林知夏', idNumber: '330106199003071427' }
const publish = vi.fn()

beforeEach(() => {
  clearSessionState()
  storage.set('authToken', 'token')
  vi.clearAllMocks()
})

test.each([
  [{ code: 200, data: verified }, true],
  [verified, true],
  [{ code: 200, data: { ...verified, idNumber: '  ' } }, false],
  [{ code: 200, data: null }, false],
])('%j lets the user publish: %s', async (answer, passes) => {
  vi.mocked(httpGet).mockResolvedValue(answer)
  expect(await requireRealNameForPublish(publish, { publishTypeName: ' 随心发 ' })).toBe(passes)
  expect(publish).toHaveBeenCalledTimes(passes ? 1 : 0)
  expect(realNamePrompt.visible).toBe(!passes)
  if (!passes) expect(realNamePrompt.publishTypeName).toBe('随心发')
})

test('a second tap waits for nothing, and a failed check publishes nothing', async () => {
  vi.mocked(httpGet).mockRejectedValueOnce({ code: 500 })
  const first = requireRealNameForPublish(publish)
  expect(await requireRealNameForPublish(publish)).toBe(false)
  expect(await first).toBe(false)
  expect(showToast).toHaveBeenCalledExactlyOnceWith('获取实名信息失败，请稍后重试')

  vi.mocked(httpGet).mockResolvedValue({ data: verified })
  expect(await requireRealNameForPublish(publish)).toBe(true)
  expect(publish).toHaveBeenCalledOnce()
})
