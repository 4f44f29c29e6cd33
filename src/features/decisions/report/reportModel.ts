import { fieldsOf, firstOf, isRecord, jsonOf, numberOf, textOf, type Fields } from '@/core/answer'

/** A report as the decision service writes it. Any part of it may be missing, or not what it should be. */
export type DecisionAnalysisResult = Fields

/** The report as it came out with one set of assumptions. */
export interface DecisionAnalysisVersion {
  version?: number
  version_id: string
  /** See `isGenerating` and `isFailed`; any other is finished. */
  status: number
  resultParsed?: DecisionAnalysisResult
}

const [GENERATING, FAILED, FINISHED] = [0, 1, 2]
export const isGenerating = (version?: DecisionAnalysisVersion): boolean => version?.status === GENERATING
export const isFailed = (version?: DecisionAnalysisVersion): boolean => version?.status === FAILED
export const isFinished = (version?: DecisionAnalysisVersion): boolean =>
  !!version && !isGenerating(version) && !isFailed(version)
export const asFailed = (version: DecisionAnalysisVersion): DecisionAnalysisVersion => ({ ...version, status: FAILED })

export const versionName = (version: DecisionAnalysisVersion, index: number): string => `v${version.version ?? index + 1}`

export function parseJsonObject(value: unknown): Fields | undefined {
  const parsed = jsonOf(value)
  return isRecord(parsed) ? parsed : undefined
}

/** Leaves out versions that have nothing to show and never will. */
export const normalizeDecisionVersions = (versions: readonly unknown[]): DecisionAnalysisVersion[] =>
  versions
    .map(fieldsOf)
    .map(({ version, version_id, versionId, status, result }) => ({
      version: numberOf(version) || undefined,
      version_id: textOf(version_id, versionId),
      status: numberOf(status, FINISHED),
      resultParsed: parseJsonObject(result),
    }))
    .filter(version => version.resultParsed || !isFinished(version))

export const itemsOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : [])
export const recordsOf = (value: unknown): Fields[] => itemsOf(value).filter(isRecord)
export const textsOf = (value: unknown): string[] =>
  itemsOf(value)
    .map(entry => textOf(entry))
    .filter(Boolean)

/** One of the methods by which a decision was analysed. */
interface AnalysisTool {
  name: string
  charts: Fields[]
  results: Fields
}

const RESULT_MARKS = ['financial_summary', 'parameters_used', 'scenario_type', 'risk_analysis', 'optimization']

/** Some tools put their results one level deeper. */
function mergeNestedResults(results: unknown): Fields {
  const outer = fieldsOf(results)
  const inner = fieldsOf(outer.results)
  const counts = Array.isArray(inner.assumptions) || RESULT_MARKS.some(mark => firstOf(inner[mark]) !== undefined)
  return counts ? { ...outer, ...inner } : outer
}

const toolsOf = (result: DecisionAnalysisResult): AnalysisTool[] =>
  Object.entries(fieldsOf(result.analyses))
    .map(([name, node]) => ({ name, ...fieldsOf(node) }) as Fields & { name: string })
    .filter(({ results }) => results)
    .map(({ name, results, charts }) => ({
      name,
      charts: recordsOf(itemsOf(charts).length ? charts : fieldsOf(results).charts),
      results: mergeNestedResults(results),
    }))

const PRIMARY_TOOL_ORDER = ['financial_projection', '综合量化分析', 'monte_carlo_risk', 'sensitivity_analysis']

/** The tool that has done the sums. */
export function primaryToolNode(result: DecisionAnalysisResult): AnalysisTool | undefined {
  const tools = toolsOf(result)
  const known = PRIMARY_TOOL_ORDER.flatMap(name => tools.filter(tool => tool.name === name))
  return (
    known[0] ??
    tools.find(({ charts, results }) => charts.length || results.financial_summary || itemsOf(results.assumptions).length)
  )
}

/** What the tools took for granted. */
export const toolAssumptions = (result: DecisionAnalysisResult): Fields[] =>
  toolsOf(result).flatMap(({ results }) =>
    recordsOf(itemsOf(results.assumptions).length ? results.assumptions : fieldsOf(results.data).assumptions),
  )

/** A framework as the report sums it up, else as its tool left it. */
export const frameworkOf = (result: DecisionAnalysisResult, name: string): Fields | undefined =>
  parseJsonObject(fieldsOf(fieldsOf(result.report).framework_results)[name]) ??
  toolsOf(result).find(tool => tool.name === name)?.results

/** What was to be looked into, and with which parameters. */
export function resolveAnalysisPlan(result: DecisionAnalysisResult): Fields {
  const plan = fieldsOf(result.analysisPlan || result.analysis_plan)
  const [first] = recordsOf(result.parameters)
  const isPlanned = itemsOf(plan.parameters).length || firstOf(first?.name, first?.label) === undefined
  return isPlanned ? plan : { ...plan, parameters: result.parameters }
}

export const readSummary = (result: DecisionAnalysisResult): string => textOf(fieldsOf(result.report).executive_summary)
export const reportPdfUrl = ({ pdfUrl, pdf_url }: DecisionAnalysisResult): string => textOf(pdfUrl, pdf_url)

const RISK_TOOL_ORDER = ['risk_matrix', 'monte_carlo_risk', 'risk_analysis']

const riskNodeScore = (view: Fields): number => {
  const holdsList = (...names: string[]) => names.some(name => Array.isArray(view[name]))
  return (
    (holdsList('plot_points', 'matrix_points') ? 10 : 0) +
    (holdsList('ranked_risks', 'risks') ? 5 : 0) +
    (view.summary || view.narrative ? 2 : 0)
  )
}

/** The tool that says most about the risks; the first of those that say as much. */
export function pickRiskNode(result: DecisionAnalysisResult): Fields | undefined {
  const tools = toolsOf(result)
  const views = RISK_TOOL_ORDER.flatMap(name => tools.filter(tool => tool.name === name)).map(({ results }) => ({
    ...results,
    ...fieldsOf(results.data),
  }))
  return views.toSorted((a, b) => riskNodeScore(b) - riskNodeScore(a))[0]
}
