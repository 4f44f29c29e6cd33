import { expect, test } from 'vitest'
import { readCreditDetail } from '@/api/creditReports'
import { buildCreditReportSections, dimensionsOf } from './reportSections'

const sectionsOf = (data: object, isUnlocked = false) =>
  buildCreditReportSections(readCreditDetail({ ...data }), '恒铝', isUnlocked).map(({ status, rows }) => ({
    status,
    rows: rows.map(({ label, value }) => `${label}:${value}`),
  }))

test.each([
  [[], 'pending', ['资质认证:']],
  [[{ name: 'ISO 9001', status: 1 }, { status: '1' }], 'passed', ['ISO 9001:已核验', '暂无:已核验']],
  [
    [
      { name: 'ISO 9001', status: 1 },
      { name: '高新', status: 0 },
    ],
    'pending',
    ['ISO 9001:已核验', '高新:待审核'],
  ],
  [[{ name: 'ISO 9001' }, { name: '高新', status: 3 }], 'failed', ['ISO 9001:待审核', '高新:核验不通过']],
])('of the qualifications %j it is said that they are %s', (qualificationCertification, status, rows) =>
  expect(sectionsOf({ qualificationCertification })[1]).toEqual({ status, rows }),
)

test('the register may not know the name, and only buyers of a report see the deeds', () => {
  const data = { overviewInfo: { name: 'null', status: '存续' }, deep: [{ times: '2025-06', details: '投产' }, { name: '获奖' }] }
  expect(sectionsOf(data)[0]!.rows.slice(0, 3)).toEqual(['公司名称:恒铝', '登记状态:存续', '法定代表人:'])
  expect(sectionsOf(data)[3]).toEqual({ status: 'pending', rows: [] })
  expect(sectionsOf(data, true)[3]).toEqual({ status: 'passed', rows: ['事项1:2025-06 · 投产', '获奖:'] })
})

test('parts of the score that are out of range or no numbers still fit the chart', () => {
  const scores = { businessInfoScore: 120, qualificationCertificationScore: -5, productServiceScore: 'abc', imageScore: 72.6 }
  expect(dimensionsOf(scores).map(({ value }) => value)).toEqual([100, 0, 0, 73, 0, 0, 0])
})
