import { AGENT_SOCKET_TYPES } from '@/realtime/agentVocabulary'
import { pause } from '@/platform/pause'
import type { ParameterValues } from '@/features/decisions/report/parameters'
import { demoAccount, perAccount, type Account } from '../world'
import { pastAnalysis, recordOf, resultOf, told, usualValues, type Analysis, type Version } from './analysisProject'
import { caseFor } from './decisionCases'
import { push } from './pushes'
import { keepAnalysis } from './talks'

export const analysesOf = perAccount((account): Analysis[] => (account === demoAccount ? [pastAnalysis] : []))

const STEP_MS = 1200
/** “慢慢” in the question gives the user time to stop it. */
const SLOW_STEP_MS = 20_000

let lastId = 8100
const nextId = () => String(++lastId)

const keep = (account: Account, analysis: Analysis) => keepAnalysis(account, analysis.memoryId, recordOf(analysis))

function tell(account: Account, analysis: Analysis, type: number, data: object): void {
  const { projectId, taskId, memoryId } = analysis
  keep(account, analysis)
  push(account, memoryId, { type, data: { projectId, taskId, ...data } })
}

function finish(version: Version, { question, decision }: Analysis, fails: boolean): void {
  version.status = fails ? 1 : 2
  if (!fails) version.result = resultOf(decision, version.values, question)
}

export async function startAnalysis(account: Account, memoryId: string, question: string): Promise<void> {
  const decision = caseFor(question)
  const first: Version = {
    version: 1,
    version_id: nextId(),
    status: 0,
    values: usualValues(decision),
  }
  const analysis: Analysis = {
    projectId: nextId(),
    taskId: nextId(),
    memoryId,
    question,
    decision,
    currentPlanning: decision.steps[0]!,
    versions: [first],
    selectVersionId: first.version_id,
  }
  analysesOf(account).push(analysis)
  tell(account, analysis, AGENT_SOCKET_TYPES.ANALYSIS_PLAN, { planning: decision.steps })
  for (const step of [...decision.steps.slice(1), '分析完成']) {
    await pause(question.includes('慢慢') ? SLOW_STEP_MS : STEP_MS)
    if (!analysesOf(account).includes(analysis)) return
    analysis.currentPlanning = step
    tell(account, analysis, AGENT_SOCKET_TYPES.ANALYSIS_PROGRESS, { planing: step })
  }
  finish(first, analysis, question.includes('失败'))
  tell(account, analysis, AGENT_SOCKET_TYPES.ANALYSIS_VERSIONS, {
    versions: analysis.versions.map(told),
    selectVersionId: first.version_id,
  })
}

async function compute(account: Account, analysis: Analysis, version: Version): Promise<void> {
  version.status = 0
  analysis.selectVersionId = version.version_id
  tell(account, analysis, AGENT_SOCKET_TYPES.ANALYSIS_VERSION, told(version))
  await pause(2 * STEP_MS)
  if (!analysesOf(account).includes(analysis)) return
  finish(version, analysis, false)
  tell(account, analysis, AGENT_SOCKET_TYPES.ANALYSIS_VERSION, told(version))
}

export function adjustAnalysis(account: Account, analysis: Analysis, values: ParameterValues): void {
  const version: Version = { version: analysis.versions.length + 1, version_id: nextId(), status: 0, values }
  analysis.versions.push(version)
  void compute(account, analysis, version)
}

export const regenerateVersion = (account: Account, analysis: Analysis, versionId: string): void =>
  void compute(
    account,
    analysis,
    analysis.versions.find(({ version_id }) => version_id === versionId)!,
  )

export function selectVersion(account: Account, analysis: Analysis, versionId: string): void {
  analysis.selectVersionId = versionId
  keep(account, analysis)
}

/** Nothing of it is left. */
export function forgetAnalysis(account: Account, analysis: Analysis): void {
  analysesOf(account).splice(analysesOf(account).indexOf(analysis), 1)
  keepAnalysis(account, analysis.memoryId, { taskId: analysis.taskId })
}
