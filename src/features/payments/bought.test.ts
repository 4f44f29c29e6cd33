import { beforeEach, expect, test, vi } from 'vitest'
import { CREDIT_REPORT } from '@/api/executionRecords'
import { getPayOrder, hasConsumeCondition } from '@/api/payments'
import { minuteText } from '@/core/dates'
import { replaceExecutionRecords, type ExecutionRecord } from '@/core/executionRecords'
import { storage } from '@/platform/storage'
import { findReports, findVerification, isBeingMade, type Verification } from './bought'
import { noteOrder, type Order } from './orders'

vi.mock('@/api/payments', () => ({ getPayOrder: vi.fn(), hasConsumeCondition: vi.fn() }))

const NOW = Date.now()
const DAY = 86_400_000
/** The server has had time to count it. */
const PAST = NOW - DAY / 2
const time = minuteText(PAST)

beforeEach(() => {
  localStorage.clear()
  storage.set('clientInfo', { clientAccountId: '1' })
})

const [here, other] = ['恒铝', '融创'].map(company => ({ esId: company, company, time: PAST, paidAt: PAST }))
test.each<[string, isHeld: boolean, orders: Partial<Order>[], Verification]>([
  ['nowhere', false, [], { state: 'none' }],
  ['on this phone', true, [other!, here!], { state: 'held', time }],
  ['on this phone, which the server has yet to count', false, [{ ...here, paidAt: NOW }], { state: 'held', time }],
  ['on this phone, which heard nothing of the payment', true, [{ ...here, paidAt: undefined }], { state: 'held', time }],
  ['for what the file said before it was changed', false, [here!], { state: 'none' }],
  ['for another company', true, [other!], { state: 'none', other: '融创' }],
  ['for this company, and for another one since', true, [here!, other!], { state: 'unsure', time }],
  ['on another phone', true, [], { state: 'unsure' }],
])('a verification that was bought %s', async (_, isHeld, orders, expected) => {
  vi.mocked(hasConsumeCondition).mockResolvedValue(isHeld)
  vi.mocked(getPayOrder).mockResolvedValue({ isPaid: true, increaseMultiple: 0 })
  orders.forEach((order, i) => noteOrder(String(i), order))
  expect(await findVerification('恒铝')).toEqual(expected)
})

test.each<[string, Partial<ExecutionRecord>, isKnown: boolean, isWaitedFor?: boolean]>([
  ['was made', {}, true, false],
  ['is being made', { status: 0 }, true, true],
  ['should have been made hours ago', { status: 0, time: NOW - DAY / 8 }, true, false],
  ['could not be made after all', { status: 3 }, true, false],
  ['was called off', { status: 2 }, false],
  ['is on another company', { name: '融创征信报告' }, false],
  ['is on a branch', { name: '恒铝南京分公司完整征信报告' }, false],
  ['is no credit report', { type: '4' }, false],
])('a report from a talk that %s', (_, news, isKnown, isWaitedFor) => {
  const task = {
    id: '7',
    memoryId: '',
    name: '恒铝完整征信报告',
    progress: '',
    type: CREDIT_REPORT,
    status: 1,
    time: NOW,
    ...news,
  }
  replaceExecutionRecords([task])
  const { fromTalks } = findReports({ accountId: '1', esId: '', name: '恒铝' })
  expect(fromTalks).toEqual(isKnown ? [task] : [])
  if (isKnown) expect(isBeingMade(task)).toBe(isWaitedFor)
})
