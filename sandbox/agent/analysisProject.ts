import type { ParameterValues } from '@/features/decisions/report/parameters'
import { caseFor, type DecisionCase } from './decisionCases'
import { decisionReport } from './decisionReport'

export interface Version {
  version: number
  version_id: string
  /** 0 generating, 1 failed, 2 finished. */
  status: number
  /** Written out as JSON. */
  result?: string
  values: ParameterValues
}

/** A decision that the service analyses: one project with one task. */
export interface Analysis {
  projectId: string
  taskId: string
  memoryId: string
  question: string
  decision: DecisionCase
  currentPlanning: string
  versions: Version[]
  selectVersionId: string
}

export const usualValues = ({ parameters }: DecisionCase): ParameterValues =>
  Object.fromEntries(parameters.map(({ name, default: usual }) => [name, usual]))

/** The report, or where its document is. */
export function resultOf(decision: DecisionCase, values: ParameterValues, question: string): string {
  const pdfUrl = `/client/storage/fetch/产品手册.pdf?type=${question.includes('市场') ? 5 : 6}`
  return JSON.stringify(question.includes('文档版') ? { pdfUrl } : decisionReport(decision, values))
}

/** A version as the phone is told of it. */
export const told = ({ version, version_id, status, result }: Version) => ({ version, version_id, status, result })

/** What the log keeps of an analysis. */
export const recordOf = ({ projectId, taskId, decision, currentPlanning, selectVersionId, versions }: Analysis) => ({
  projectId,
  taskId,
  planning: decision.steps,
  currentPlanning,
  selectVersionId,
  versions: versions.map(told),
})

function analysed(question: string, ...changes: ParameterValues[]): Analysis {
  const decision = caseFor(question)
  const versions = changes.map((change, i): Version => {
    const values = { ...usualValues(decision), ...change }
    return { version: i + 1, version_id: String(8002 + i), status: 2, result: resultOf(decision, values, question), values }
  })
  return {
    projectId: '8000',
    taskId: '8001',
    memoryId: '1767254400234',
    question,
    decision,
    currentPlanning: '分析完成',
    versions,
    selectVersionId: versions.at(-1)!.version_id,
  }
}

/** What the ready account has had analysed, first as usual and then for a better year. */
export const pastAnalysis = analysed('冷链仓现在扩建合适吗？', {}, { occupancy: 84, price_per_pallet: 100 })
