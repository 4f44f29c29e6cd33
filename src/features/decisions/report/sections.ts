import { fieldsOf, textOf, type Fields } from '@/core/answer'
import { amountText, parametersOf } from './parameters'
import {
  frameworkOf,
  primaryToolNode,
  recordsOf,
  resolveAnalysisPlan,
  textsOf,
  toolAssumptions,
  type DecisionAnalysisResult,
} from './reportModel'
import { formatSummaryValue, summaryLabel, summaryUnit } from './summaryValues'

// What each section of a report shows. Undefined where the report has nothing for it.

const SOURCES: Readonly<Record<string, string>> = { searched: '来自调研', estimated: '系统估计', user: '用户提供' }

export function readAssumptions(result: DecisionAnalysisResult) {
  const parameters = parametersOf(result)
  const used = fieldsOf(primaryToolNode(result)?.results.parameters_used)
  const stated = toolAssumptions(result)
  /** A report that states none was still computed with something. */
  const implied = Object.entries(used).map(([key, value]): Fields => {
    const parameter = parameters.find(({ key: own, label }) => own === key || label === key)
    return { name: parameter?.label ?? key, value, unit: parameter?.unit }
  })
  const rows = (stated.length ? stated : implied).map(({ name, label, value, unit, source, rationale }) => ({
    name: textOf(name, label) || '—',
    value: amountText(value, unit),
    source: SOURCES[textOf(source).toLowerCase()] ?? SOURCES.estimated!,
    rationale: textOf(rationale),
  }))
  const searched = rows.filter(({ source }) => source === SOURCES.searched).length
  return rows.length || parameters.length ? { rows, searched } : undefined
}

export function readSources(result: DecisionAnalysisResult) {
  const sources = recordsOf(resolveAnalysisPlan(result).search_sources)
  return sources.length ? sources.map(({ title, url }) => ({ title: textOf(title, url), url: textOf(url) })) : undefined
}

const QUADRANTS = [
  { key: 'strengths', title: '优势 Strengths', helps: true },
  { key: 'weaknesses', title: '劣势 Weaknesses', helps: false },
  { key: 'opportunities', title: '机会 Opportunities', helps: true },
  { key: 'threats', title: '威胁 Threats', helps: false },
]

export function readSwot(result: DecisionAnalysisResult) {
  const swot = frameworkOf(result, 'swot')
  if (!swot) return undefined
  const data = fieldsOf(swot.data)
  return {
    quadrants: QUADRANTS.map(quadrant => ({ ...quadrant, items: textsOf(data[quadrant.key]) })),
    summary: textOf(swot.summary),
    recommendations: textsOf(swot.recommendations),
  }
}

const FIVE_FORCES_TITLES = {
  new_entrants: '新进入者',
  buyer_power: '买方议价能力',
  substitutes: '替代威胁',
  supplier_power: '供应商议价能力',
  rivalry: '同业竞争',
}
/** "中高" lies between "中" and "高". */
const STRENGTHS: readonly (readonly [words: RegExp, strength: number])[] = [
  [/低|low/i, 1],
  [/中|medium|moderate/i, 2],
  [/高|high/i, 3],
]
function strengthOf(level: string): number {
  const named = STRENGTHS.filter(([words]) => words.test(level)).map(([, strength]) => strength)
  return named.reduce((sum, strength) => sum + strength, 0) / (named.length || 1)
}

export function readFiveForces(result: DecisionAnalysisResult) {
  const framework = frameworkOf(result, 'porters_five_forces')
  const data = fieldsOf(framework?.data)
  const forces = Object.entries(FIVE_FORCES_TITLES)
    .filter(([key]) => data[key])
    .map(([key, title]) => {
      const { level, factors } = fieldsOf(data[key])
      return { title, level: textOf(level), strength: strengthOf(textOf(level)), factors: textsOf(factors) }
    })
  const summary = textOf(framework?.summary)
  return summary || forces.length ? { forces, summary, recommendations: textsOf(framework?.recommendations) } : undefined
}

/** A figure of the report. Sums of money can be compared with each other. */
interface Metric {
  key: string
  label: string
  text: string
  yuan?: number
  /** What it was in the report that this one is compared with. */
  before?: Metric
}

/** A finished report to compare with. */
export interface Compared {
  name: string
  result: DecisionAnalysisResult
}

const readMetrics = (result: DecisionAnalysisResult): Metric[] =>
  Object.entries(fieldsOf(primaryToolNode(result)?.results.financial_summary)).map(([key, value]) => ({
    key,
    label: summaryLabel(key),
    text: formatSummaryValue(key, value),
    yuan: typeof value === 'number' && summaryUnit(key, value) === 'money' ? value : undefined,
  }))

export function readQuantities(result: DecisionAnalysisResult, compared?: Compared) {
  const tool = primaryToolNode(result)
  if (!tool) return undefined
  const explanations = fieldsOf(fieldsOf(result.report).chart_explanations)
  const charts = tool.charts
    .map(({ name, data_b64 }) => ({
      name: textOf(name),
      image: textOf(data_b64) && `data:image/png;base64,${textOf(data_b64).replace(/^data:image\/\w+;base64,/, '')}`,
      explanation: textOf(explanations[textOf(name)]),
    }))
    .filter(({ image, explanation }) => image || explanation)
  const known = compared ? readMetrics(compared.result) : []
  const metrics = readMetrics(result).map(metric => ({
    ...metric,
    before: known.find(({ key, text }) => key === metric.key && text !== metric.text),
  }))
  const notes = [tool.results.monte_carlo_summary, tool.results.sensitivity_summary].map(note => textOf(note)).filter(Boolean)
  const isEmpty = !charts.length && !metrics.length && !notes.length
  return isEmpty ? undefined : { charts, metrics, notes, compared: compared?.name }
}
