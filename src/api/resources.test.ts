import { expect, test } from 'vitest'
import { resourceApplicationOf } from './resources'

test.each([
  ['its word', { status: 'meeting' }, 'meeting'],
  ['its number', { status: 31 }, 'rejected'],
  ['its number as a text', { orderStatus: '10' }, 'pending'],
  ['a number behind an empty one', { status: 0, statusKey: 60 }, 'completed'],
  ['a number that nobody knows', { status: 77 }, undefined],
])('the state of an application is found by %s', (_, row, status) => {
  expect(resourceApplicationOf(row).status).toBe(status)
})

test('an application tells of its steps, with moments as days and texts as they came', () => {
  const submitTime = new Date(2026, 2, 5, 8).getTime()
  const row = { orderId: 7, status: 31, submitTime, acceptTime: '2026-03-07 10:00:00', steps: [{ remark: '已电话确认' }] }
  expect(resourceApplicationOf(row)).toMatchObject({
    id: '7',
    time: '2026-03-05',
    steps: [
      { status: 'pending', time: '2026-03-05', remark: '已电话确认' },
      { status: 'rejected', time: '2026-03-07 10:00:00', remark: '' },
    ],
  })
})
