import { expect, test, vi } from 'vitest'
import { appEvents } from '@/core/events'
import { httpGet } from '@/core/request'
import { getMineSummary } from './mineSummary'

vi.mock('@/core/request', () => ({ httpGet: vi.fn() }))

test.each([
  [{ code: 200, data: { needSelectIdentity: true } }, 1],
  [{ code: 200, data: { needSelectIdentity: 'true' } }, 0],
  [{ code: 0, data: { needSelectIdentity: true } }, 0],
  [{ code: 200, data: null }, 0],
])('%j asks for an identity %i times', async (answer, times) => {
  const choose = vi.fn()
  const stop = appEvents.on('needSelectIdentity', choose)
  vi.mocked(httpGet).mockResolvedValue(answer)
  await getMineSummary()
  expect(choose).toHaveBeenCalledTimes(times)
  stop()
})
