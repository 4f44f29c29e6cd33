import { beforeEach, expect, test, vi } from 'vitest'
import { listCreditExportRecords, type CreditExportRecord } from '@/api/creditReports'
import { CREDIT_REPORT, loadExecutionRecords } from '@/api/executionRecords'
import { localTime } from '@/core/dates'
import { replaceExecutionRecords, type ExecutionRecord } from '@/core/executionRecords'
import { storage } from '@/platform/storage'
import { keepReport, type ReportOrder } from './ownReports'
import { earlierReport, findReports, loadReports } from './reports'

vi.mock('@/api/creditReports')
vi.mock('@/api/executionRecords', async original => ({ ...(await original<object>()), loadExecutionRecords: vi.fn() }))

const NOW = Date.now()
const HOUR = 3_600_000
const company = { accountId: '1', esId: '', name: '恒铝' }
const IS_SOLD = { text: expect.stringContaining('另外生成一份'), again: '继续生成' }
const WAITS = { text: '报告正在生成中' }

beforeEach(() => {
  localStorage.clear()
  storage.set('clientInfo', { clientAccountId: company.accountId })
})

test.each<[string, Partial<ExecutionRecord>, isKnown: boolean, earlier?: object]>([
  ['was made', {}, true, IS_SOLD],
  ['is being made', { status: 0 }, true, WAITS],
  ['should have been made hours ago', { status: 0, time: NOW - 3 * HOUR }, true, IS_SOLD],
  ['could not be made after all', { status: 3 }, true, { instead: '重新生成' }],
  ['was called off', { status: 2 }, false],
  ['is on another company', { name: '融创征信报告' }, false],
  ['is on a branch', { name: '恒铝南京分公司完整征信报告' }, false],
  ['is no credit report', { type: '4' }, false],
])('a report from a talk that %s', (_, news, isKnown, earlier) => {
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
  const reports = findReports(company)
  expect(reports.fromTalks).toEqual(isKnown ? [task] : [])
  if (earlier) expect(earlierReport(reports)).toMatchObject(earlier)
  else expect(earlierReport(reports)).toBeUndefined()
})

test('reports that other phones have bought stand with those of this one, the newest first', async () => {
  replaceExecutionRecords([])
  vi.mocked(loadExecutionRecords).mockResolvedValue([])
  const list = async (...files: Partial<CreditExportRecord>[]) => {
    const file = { id: '', companyName: '恒铝', fieldName: '征信报告', fileName: '', isWaiting: false, url: '' }
    const told = files.map((news, i) => ({ ...file, createTime: localTime(NOW - (i + 1) * HOUR), ...news }))
    vi.mocked(listCreditExportRecords).mockResolvedValue(told)
    await loadReports()
    return findReports(company)
  }
  const files = [
    { url: '/a.pdf' },
    { url: '/b.pdf' },
    { url: '/c.pdf', companyName: '融创' },
    { url: '/d.pdf', fieldName: '司法案件' },
  ]
  expect(await list(...files)).toMatchObject({ report: { url: '/a.pdf' }, archive: [{ url: '/b.pdf' }], isMaking: false })

  keepReport(company, { packageId: '1', tier: 'basic', source: 'beans', price: 0 } as ReportOrder, 'files/b.pdf')
  expect(await list(...files)).toMatchObject({ report: { url: 'files/b.pdf' }, archive: [{ url: '/a.pdf' }] })
  const waits = { isWaiting: true, createTime: localTime(NOW) }
  expect(earlierReport(await list(waits))).toEqual(WAITS)
})
