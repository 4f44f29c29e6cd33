import { beforeEach, expect, test } from 'vitest'
import { storage } from '@/platform/storage'
import {
  executionRecords,
  executionStatusText,
  readExecutionRecord,
  remainingTimeText,
  replaceExecutionRecords,
  updateExecutionRecord,
  upsertExecutionRecord,
} from './executionRecords'
import { clearGlobalNotices, globalNotices, hasGlobalNotices, removeGlobalNotice, upsertGlobalNotice } from './notices'

beforeEach(() => {
  localStorage.clear()
  clearGlobalNotices()
  replaceExecutionRecords([])
})

test('a whole record replaces what was known, news change only what they name', () => {
  upsertExecutionRecord({ id: 5, name: '海报', memoryId: 'm', fileUrl: 'a.png', createTime: '2026-03-01' })
  updateExecutionRecord({ id: '5', progress: 40, name: ' ', estimatedRemainingSeconds: '30' })
  expect(executionRecords.value[0]).toMatchObject({ name: '海报', memoryId: 'm', progress: '40', estimatedRemainingSeconds: 30 })
  upsertExecutionRecord({ id: 5, status: 1, progress: '37' })
  // No state of a task.
  updateExecutionRecord({ id: 5, status: 4 })
  expect(executionRecords.value).toHaveLength(1)
  const time = new Date(2026, 2, 1).getTime()
  expect(executionRecords.value[0]).toMatchObject({
    name: '未命名',
    memoryId: '',
    progress: '100',
    fileUrl: 'a.png',
    status: 1,
    time,
  })
  for (const nothing of [undefined, {}, { id: null }]) upsertExecutionRecord(nothing)
  updateExecutionRecord({ id: 6, progress: 10 })
  expect(executionRecords.value).toHaveLength(1)
})

test.each<[object, boolean]>([
  [{ status: 1 }, true],
  [{ status: '3', notificationTargets: ['GLOBAL_NOTICE', 'SMS'] }, true],
  [{ status: 1, notificationTargets: [] }, true],
  [{ status: 1, notificationTargets: ['SMS'] }, false],
  [{ status: 0 }, false],
  [{ status: 2 }, false],
  [{ status: 5 }, false],
])('a task with %j is announced: %s', (record, isAnnounced) => {
  upsertExecutionRecord({ id: 5, ...record })
  expect([globalNotices.value.length, hasGlobalNotices.value]).toEqual([Number(isAnnounced), isAnnounced])
})

test('an end is announced once, however many pushes tell of it', () => {
  updateExecutionRecord({ id: 5, status: 1, name: '海报' })
  upsertExecutionRecord({ id: '5', status: 1, name: '海报', fileUrl: 'a.png' })
  updateExecutionRecord({ id: 5, status: 3 })
  expect(globalNotices.value.map(({ status, fileUrl }) => [status, fileUrl])).toEqual([
    [3, 'a.png'],
    [1, 'a.png'],
  ])
})

test('a push that comes again is one notice, another outcome of the same task is a second', () => {
  for (const eventId of ['12-1', '12-1', '12-2']) upsertGlobalNotice({ id: 5, status: 1, eventId })
  for (const status of [1, 3, 3]) upsertGlobalNotice({ id: 6, status })
  expect(globalNotices.value.map(({ id, status, eventId }) => [id, status, eventId])).toEqual([
    [6, 3, undefined],
    [6, 1, undefined],
    [5, 1, '12-2'],
    [5, 1, '12-1'],
  ])
  removeGlobalNotice({ id: 6, status: 1 })
  removeGlobalNotice({ id: 5, status: 1, eventId: '12-2' })
  expect(globalNotices.value.map(({ eventId }) => eventId)).toEqual([undefined, '12-1'])
})

test('fifty notices are kept, for each account its own', () => {
  for (let id = 0; id <= 50; id++) upsertGlobalNotice({ id })
  expect([globalNotices.value.length, globalNotices.value.at(-1)!.id]).toEqual([50, 1])
  expect(storage.get('agent_global_notice_tasks_v2_anonymous')).toHaveLength(50)

  storage.set('agent_global_notice_tasks_v2_42', [{ id: 'a', status: 1 }])
  storage.set('clientInfo', { clientAccountId: 42 })
  upsertGlobalNotice({ id: 'b' })
  expect(globalNotices.value.map(({ id }) => id)).toEqual(['b', 'a'])
})

test.each([
  [{ status: 1 }, '已完成'],
  [{ status: 2 }, '已取消'],
  [{ status: '3' }, '生成失败'],
  [{ status: 5 }, '生成失败'],
  [{ status: 0 }, '生成中'],
  [{ estimatedRemainingSeconds: 59 }, '生成中 预计还需 59 秒'],
  [{ estimatedRemainingSeconds: 60 }, '生成中 预计还需 1 分钟'],
  [{ estimatedRemainingSeconds: 61 }, '生成中 预计还需 2 分钟'],
])('a task with %j reads "%s" in lists', (record, text) => expect(executionStatusText(record)).toBe(text))

test.each([
  [{ estimatedRemainingSeconds: '125' }, '预计还有2分5秒'],
  [{ estimatedRemainingSeconds: 120 }, '预计还有2分钟'],
  [{ estimatedRemainingSeconds: 0, remainTime: ' 59 ' }, '预计还有59秒'],
  [{ estimatedTime: '约半小时' }, '约半小时'],
  [{ remainTimeText: '0' }, ''],
  [{}, ''],
])('a task with %j still takes "%s"', (record, text) => expect(remainingTimeText(readExecutionRecord(record))).toBe(text))
