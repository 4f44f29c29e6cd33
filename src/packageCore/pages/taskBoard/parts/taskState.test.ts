import { expect, test } from 'vitest'
import { dueText, progressBefore, progressChoices, taskState } from './taskState'

const now = new Date(2026, 2, 5, 23, 30).getTime()

test.each([
  [{ planFinishTime: '2026-03-05 18:00:00' }, '3月5日 (今日到期)'],
  [{ planFinishTime: '2026-03-04 23:59:00', startTime: '2026-02-28 09:00:00' }, '2月28日 - 3月4日 (已逾期1天)'],
  [{ planFinishTime: '2026-03-07' }, '3月7日 (还剩2天)'],
  [{ planFinishTime: '2026-03-07', startTime: '2025-03-07' }, '2025年3月7日 - 2026年3月7日 (还剩2天)'],
  [{ planFinishTime: '2026-03-04', progress: 100 }, '3月4日'],
  [{ startTime: '2026-03-04' }, ''],
])('%j is due %s', (task, text) => expect(dueText({ progress: 0, startTime: '', planFinishTime: '', ...task }, now)).toBe(text))

test.each([
  [100, 2, '已完成'],
  [99, 2, '已逾期'],
  [0, 1, '即将到期'],
  [0, 4, '进行中'],
])('at %i %% with the status %i a task is %s', (progress, finishStatus, label) =>
  expect(taskState({ progress, finishStatus }).label).toBe(label),
)

test.each([
  [20, 33, [25, 30, 33, 35]],
  [0, undefined, [10, 15, 20, 25]],
  [98, undefined, [100]],
  [100, 100, [100]],
  [95, 75, [75, 80, 85, 90]],
])('beyond %i %%, and with %s said already, one can report %j …', (before, said, first) =>
  expect(progressChoices(before, said).slice(0, 4)).toEqual(first),
)

test('what was rejected never counted as progress', () => {
  const reports = [
    { status: 0, progress: 20 },
    { status: 2, progress: 90 },
    { status: 1, progress: 10 },
  ]
  expect(reports.map((_, place) => progressBefore(reports, place))).toEqual([10, 10, 0])
})
