import { expect, test } from 'vitest'
import { NATIONAL_INDUSTRY_TREE } from '@/core/industryTree'
import { industryFilterOf, lowestOf, pathOfIndustry } from './levels'

test('the classification is whole', () => {
  const divisions = NATIONAL_INDUSTRY_TREE.flatMap(section => section.children!)
  const groups = divisions.flatMap(division => division.children!)
  expect([NATIONAL_INDUSTRY_TREE.length, divisions.length, groups.length]).toEqual([20, 97, 473])
  expect(groups[0]).toEqual({ label: '谷物种植', value: 'A011' })
})

test.each([
  ['a way down', ['农业', '农业/谷物', '农业/谷物/水稻'], ['农业/谷物/水稻']],
  ['two branches', ['农业', '农业/谷物', '农业/林木', '农业/林木/育苗'], ['农业/谷物', '农业/林木/育苗']],
  ['namesakes', ['制造业', '服务业', '服务业/其他'], ['制造业', '服务业/其他']],
])('of %s only the lowest choices are searched', (_, chosen, expected) => {
  const lowest = lowestOf(chosen.map(path => path.split('/')))
  expect(lowest.map(path => path.join('/'))).toEqual(expected)
  expect(lowest.map(industryFilterOf).map(pathOfIndustry)).toEqual(lowest)
})
