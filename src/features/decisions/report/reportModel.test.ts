import { expect, test } from 'vitest'
import { parametersOf, sameParameterValues, versionParameterValues } from './parameters'
import { pickRiskNode, resolveAnalysisPlan } from './reportModel'
import { readRisk, readRisks } from './risks'
import { readAssumptions, readFiveForces, readQuantities } from './sections'
import { formatSummaryValue } from './summaryValues'

test.each([
  ['within_budget', true, '是'],
  ['break_even_month', 14, '14 个月'],
  ['median_break_even', 9, '9 个月'],
  ['loss_probability', 0.125, '12.5%'],
  ['loss_probability', 1.5, '1.5'],
  ['roi_y1', 18.456, '18.5%'],
  ['initial_investment', 120_000, '12.0 万元'],
  ['initial_investment', 9_876_543_210_000, '987,654,321.0 万元'],
  ['budget_gap', -3500, '-3,500 元'],
  ['current_monthly_profit', 8000, '8,000 元'],
  ['corporate_profit', 8000, '8,000 元'],
  ['profit_margin', 0.18, '0.18'],
  ['current_ratio', 1.8, '1.8'],
  ['scenario_type', 'restaurant', '餐饮扩张'],
  ['payback_note', 'constructor', 'constructor'],
  ['payback_note', null, '—'],
])('the figure %s of %j reads %s', (key, value, text) => expect(formatSummaryValue(key, value)).toBe(text))

test.each([
  [{ likelihood: 4, impact: 4, score: '' }, '高', 'high'],
  [{ likelihood: 2, impact: 3 }, '中', 'medium'],
  [{ likelihood: 1, impact: 5 }, '低', 'low'],
  [{ level: '中', score: 20 }, '中', 'medium'],
  // Words that nobody knows say less than the score.
  [{ level: 'Critical', score: 20 }, 'Critical', 'high'],
  [{}, '', 'low'],
])('the risk %j is %s', (risk, level, band) => expect(readRisk(risk)).toMatchObject({ level, band }))

test('the risks come from the tool that says most, the first of equals', () => {
  const analyses = {
    monte_carlo_risk: { results: { risks: [{ name: '涨价' }], summary: '多' } },
    risk_matrix: { results: { summary: '少' } },
    risk_analysis: { results: { data: { ranked_risks: [] }, narrative: '一样多' } },
  }
  expect(pickRiskNode({ analyses })).toMatchObject({ summary: '多' })
  expect(readRisks({ analyses: { risk_matrix: { results: { data: 1 } } } })).toBeUndefined()
})

test.each([
  [
    { min: 30, max: 500, step: 50, default: 210 },
    { min: 30, max: 500, value: 210, usual: 210 },
  ],
  [
    { max: 100, default: 80, current: 350, name: 'used' },
    { min: 0, max: 350, value: 350, usual: 80 },
  ],
  [{ current: 350 }, { min: 0, max: 700, value: 350, usual: 0 }],
  [
    { min: 5, max: 10, default: 2 },
    { min: 2, max: 10, value: 2, usual: 2 },
  ],
])('an assumption stays as it was computed with, and its slider %j holds it', (given, shown) => {
  const analyses = { financial_projection: { results: { parameters_used: { used: 350 } } } }
  expect(parametersOf({ analyses, parameters: [{ name: 'any', ...given }] })).toMatchObject([shown])
})

test('a parameter is asked for and recognised by the same name', () => {
  const rent = { label: '租金', key: 'rent', default: 3, max: 8 }
  const result = { analysisPlan: { parameters: [] }, parameters: [rent, { unit: '元' }] }
  expect(parametersOf(result)).toMatchObject([{ key: 'rent', label: '租金', value: 3, usual: 3 }])
  const analyses = { financial_projection: { results: { results: { parameters_used: { rent: '5' } } } } }
  expect(versionParameterValues({ ...result, analyses })).toEqual({ rent: 5 })
  expect(versionParameterValues({ parameters: { endpoint: 1, serverIp: 2, growth: '3.5', note: 'x' } })).toEqual({ growth: 3.5 })
  expect(versionParameterValues({ parameters: 'none' })).toBeUndefined()
  expect(resolveAnalysisPlan({ analysis_plan: { search_sources: [1] }, parameters: [{ min: 1 }] })).toEqual({
    search_sources: [1],
  })
})

test.each([
  [{ a: 1 }, { a: 1.00005, b: 2 }, true],
  [{ a: 1 }, { a: 1.001 }, false],
  [{ a: 1_000_000 }, { a: 1_000_000.5 }, true],
  [{ a: 1, b: 2 }, { a: 1 }, false],
  [{}, { a: 1 }, false],
])('%j asked for a report with %j: %s', (wanted, known, isSame) => expect(sameParameterValues(wanted, known)).toBe(isSame))

test('assumptions are counted by where they come from, or taken from what was computed with', () => {
  const rows = [{ name: '毛利率', value: 62, unit: '%', source: 'Searched' }, { value: 0 }, null]
  expect(readAssumptions({ analyses: { any: { results: { results: { assumptions: rows } } } } })).toEqual({
    rows: [
      { name: '毛利率', value: '62 %', source: '来自调研', rationale: '' },
      { name: '—', value: '0', source: '系统估计', rationale: '' },
    ],
    searched: 1,
  })
  const used = { financial_projection: { results: { parameters_used: { rent: 12_000 } } } }
  expect(readAssumptions({ analyses: used })?.rows).toMatchObject([{ name: 'rent', value: '12,000' }])
  expect(readAssumptions({ parameters: [{ name: 'rent' }] })).toEqual({ rows: [], searched: 0 })
  expect(readAssumptions({})).toBeUndefined()
})

test('figures stand beside those of the report before, where they have changed', () => {
  const report = (financial_summary: object) => ({ analyses: { financial_projection: { results: { financial_summary } } } })
  const before = { name: 'v1', result: report({ roi_y1: 10, budget_gap: 5 }) }
  expect(readQuantities(report({ roi_y1: 12, budget_gap: 5 }), before)?.metrics).toMatchObject([
    { text: '12.0%', before: { text: '10.0%' } },
    { text: '5 元', yuan: 5, before: undefined },
  ])
})

test('a chart shows whatever picture the data begin with, or its explanation alone', () => {
  const charts = [{ name: 'a', data_b64: 'data:image/jpeg;base64,AA' }, { name: 'b' }, { name: 'c' }]
  const result = { report: { chart_explanations: { b: '说明' } }, analyses: { any: { charts, results: { x: 1 } } } }
  expect(readQuantities(result)?.charts).toEqual([
    { name: 'a', image: 'data:image/png;base64,AA', explanation: '' },
    { name: 'b', image: '', explanation: '说明' },
  ])
})

test('a level between two others lies between them', () => {
  const data = { rivalry: { level: '中高' }, substitutes: { level: 'Low' }, other: {} }
  const swot = { porters_five_forces: { results: { data } } }
  expect(readFiveForces({ analyses: swot })?.forces.map(({ title, strength }) => [title, strength])).toEqual([
    ['替代威胁', 1],
    ['同业竞争', 2.5],
  ])
  expect(readFiveForces({ analyses: { porters_five_forces: { results: { data: 'x' } } } })).toBeUndefined()
})
