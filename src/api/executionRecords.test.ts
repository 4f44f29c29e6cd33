import { expect, test, vi } from 'vitest'
import { executionRecords, upsertExecutionRecord } from '@/core/executionRecords'
import { httpGet } from '@/core/request'
import { storage } from '@/platform/storage'
import { loadExecutionRecords } from './executionRecords'

vi.mock('@/core/request', () => ({ httpGet: vi.fn(), httpPut: vi.fn() }))

test('what is heard of tasks while their list is on its way is newer than the list', async () => {
  storage.set('clientInfo', { clientAccountId: '1' })
  upsertExecutionRecord({ id: 1, status: 0, progress: 50 })
  upsertExecutionRecord({ id: 2, status: 0, progress: 10 })
  vi.mocked(httpGet).mockImplementation(async () => {
    upsertExecutionRecord({ id: 1, status: 1 })
    upsertExecutionRecord({ id: 4, status: 0 })
    return { code: 200, data: [3, 2, 1].map(id => ({ id, status: 0, progress: 50 })) }
  })
  await loadExecutionRecords()
  expect(executionRecords.value.map(({ id, progress }) => [id, progress])).toEqual([
    ['4', '0'],
    ['3', '50'],
    ['2', '50'],
    ['1', '100'],
  ])
})
