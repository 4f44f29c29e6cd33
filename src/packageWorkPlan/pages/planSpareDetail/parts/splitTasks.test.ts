import { expect, test } from 'vitest'
import { readSplit } from '@/api/workPlans'
import { addedTask, isRecommended } from './splitTasks'

const members = readSplit({
  members: [
    { id: 1, name: '何静' },
    { id: 2, name: '陈默' },
  ],
}).members
const tasksOf = (...taskDtos: object[]) => readSplit({ members: [], taskDtos }).tasks

test.each([
  [[{ serialNumber: 3 }, { serialNumber: 7 }], 8],
  [[{}, {}], 3],
  [[], 1],
])('after %j comes number %j', (tasks, serialNumber) => {
  const task = { title: '验收', member: members[0]!, startDate: '', planFinishDate: '', minutes: 30 }
  expect(addedTask(task, tasksOf(...tasks))).toMatchObject({ serialNumber, deliveryType: 99, difficulty: 5 })
})

test.each([
  [['0099', '100'], '101'],
  [['9'.repeat(20), '5'], `1${'0'.repeat(20)}`],
  [['A7', ''], '1'],
])('after the ids %j comes %s', (ids, businessId) => {
  const task = { title: '验收', member: members[0]!, startDate: '', planFinishDate: '', minutes: 30 }
  expect(addedTask(task, tasksOf(...ids.map(id => ({ businessId: id }))))).toMatchObject({ businessId })
})

test.each([
  [{ memberId: 1 }, true],
  [{ memberId: 1, recommendMemberId: 2 }, false],
  [{ name: '陈默', recommendMemberId: 2 }, true],
  [{ name: '何静', recommendMemberId: 2 }, false],
  [{ name: '何静', recommendMemberId: 9 }, true],
  [{ name: '何静' }, false],
])('whether %j is left to the one whom the AI has chosen: %j', (task, isLeft) =>
  expect(isRecommended(tasksOf(task)[0]!, members)).toBe(isLeft),
)
