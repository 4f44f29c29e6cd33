import { expect, test } from 'vitest'
import { formFor, prefillOf } from './aiPrefill'

test.each([
  ['SUPPLY_CHAIN', '招标', 'supply'],
  ['政府招商融资', '', 'investment'],
  ['培训招生', '', 'studentRecruitment'],
  ['', '政府招商,园区', 'corporateInvestment'],
  ['', '设备采购,投资', 'tendering'],
  ['', ['找合伙'], 'partnership'],
  ['别的', undefined, 'corporateInvestment'],
])('the kind "%s" with the labels %j opens the form %s', (kind, labels, form) => expect(formFor(kind, { labels })).toBe(form))

test('a form gets all that it may know, and empty texts for the rest', () => {
  const data = prefillOf({ name: '铝型材', labels: ['现货', '铝'], introduction: '佛山仓', price: 0, budgetAmount: 5 }, '7')
  expect(data).toMatchObject({
    name: '铝型材',
    labels: '现货,铝',
    summary: '佛山仓',
    introduction: '佛山仓',
    price: '',
    type: '',
    isAiPublish: true,
    aiMemoryId: '7',
  })
  expect(data).not.toHaveProperty('budgetAmount')
})
