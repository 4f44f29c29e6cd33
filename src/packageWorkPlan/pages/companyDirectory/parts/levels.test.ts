import { expect, test } from 'vitest'
import { NATIONAL_INDUSTRY_TREE } from '@/core/industryTree'
import { industryFiltersOf, levelsOfIndustries, type Levels } from './levels'

test('the classification is whole', () => {
  const divisions = NATIONAL_INDUSTRY_TREE.flatMap(section => section.children!)
  const groups = divisions.flatMap(division => division.children!)
  expect([NATIONAL_INDUSTRY_TREE.length, divisions.length, groups.length]).toEqual([20, 97, 473])
  expect(groups[0]).toEqual({ label: '谷物种植', value: 'A011' })
})

const FARMING = '农、林、牧、渔业'

test.each<[string, Levels, string[]]>([
  ['a way down', [[FARMING], ['农业'], ['谷物种植']], [`${FARMING}/农业/谷物种植`]],
  ['sections alone', [[FARMING, '采矿业'], [], []], [`${FARMING}//`, '采矿业//']],
  [
    'two branches of one section',
    [[FARMING], ['农业', '林业'], ['林木育种和育苗']],
    [`${FARMING}/农业/`, `${FARMING}/林业/林木育种和育苗`],
  ],
  ['a group that the tree lacks', [[], [], ['星际贸易']], ['//星际贸易']],
])('of %s only the lowest choices are searched', (_, chosen, expected) => {
  const filters = industryFiltersOf(NATIONAL_INDUSTRY_TREE, chosen)
  expect(filters.map(filter => Object.values(filter).join('/'))).toEqual(expected)
  expect(industryFiltersOf(NATIONAL_INDUSTRY_TREE, levelsOfIndustries(filters))).toEqual(filters)
})
