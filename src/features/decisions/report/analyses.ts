import { RECORD_TYPES } from '@/api/conversations'
import { selectDecisionVersion } from '@/api/decisions'
import { fieldsOf, jsonOf, rowsOf, textOf, type Fields } from '@/core/answer'
import type { Conversation, ConversationRules, Message, Part, Turn } from '@/features/conversation/types'
import { isDecision } from '@/features/generation/kinds'
import { AGENT_SOCKET_TYPES } from '@/realtime/agentVocabulary'
import {
  isFailed,
  isFinished,
  isGenerating,
  normalizeDecisionVersions,
  readSummary,
  textsOf,
  type DecisionAnalysisVersion,
} from './reportModel'

/** A decision that the service analyses: first its plan, then the report. */
export interface DecisionAnalysis {
  projectId: string
  taskId: string
  /** What is being done; empty once there is a report. */
  steps: string[]
  /** The step at work; beyond the last one all are done. */
  activeStep: number
  versions: DecisionAnalysisVersion[]
  selected: number
}

declare module '@/features/conversation/types' {
  interface Parts {
    /** `text` is the summary on the screen, to be quoted, read aloud and shown to others. */
    analysis: { analysis: DecisionAnalysis; readonly text: string }
  }
}

/** The server deletes or finishes only what belongs to a project. */
export const isRunning = ({ projectId, steps, activeStep, versions }: DecisionAnalysis): boolean =>
  !!projectId && (steps.length > activeStep || versions.some(isGenerating))

export const isAnalysis = (part: Part): part is Part<'analysis'> => part.kind === 'analysis'
export const analysesIn = ({ messages }: Conversation): DecisionAnalysis[] =>
  messages.flatMap(({ parts }) => parts.filter(isAnalysis).map(({ analysis }) => analysis))

export const messageOf = (conversation: Conversation, analysis: DecisionAnalysis): Message | undefined =>
  conversation.messages.find(({ parts }) => parts.some(part => isAnalysis(part) && part.analysis === analysis))

const analysisPart = (given: DecisionAnalysis): Part<'analysis'> => ({
  kind: 'analysis',
  analysis: given,
  get text() {
    const { versions, selected } = this.analysis
    return readSummary(versions[selected]?.resultParsed ?? {})
  },
})

const idsOf = (data: Fields) => ({ projectId: textOf(data.projectId), taskId: textOf(data.taskId, data.id) })
type Ids = ReturnType<typeof idsOf>

const findAnalysis = (conversation: Conversation, { projectId, taskId }: Ids): DecisionAnalysis | undefined => {
  const known = analysesIn(conversation)
  return (
    known.findLast(analysis => taskId && analysis.taskId === taskId) ??
    known.findLast(analysis => projectId && analysis.projectId === projectId)
  )
}
/** The service does not always say which plan it means. */
const findPlanned = (conversation: Conversation, ids: Ids): DecisionAnalysis | undefined =>
  findAnalysis(conversation, ids) ?? analysesIn(conversation).findLast(({ steps }) => steps.length)

/** A list, its JSON text, or a single step. */
function planningStepsOf({ planning, planing }: Fields): string[] {
  const given = planning ?? planing
  const steps = jsonOf(given)
  return textsOf(Array.isArray(steps) ? steps : [given])
}

const DONE = /* sent */ '分析完成'
/** Where the named step stands; -1 when it is none of them. */
function stepOf(name: string, steps: readonly string[]): number {
  if (name.includes(DONE)) return steps.length
  const exact = steps.indexOf(name)
  return exact < 0 && name ? steps.findIndex(step => step.includes(name) || name.includes(step)) : exact
}

function selectedOf(data: Fields, versions: readonly DecisionAnalysisVersion[]): number {
  const id = textOf(data.selectVersionId, data.selectVerdionId)
  return Math.max(
    0,
    versions.findIndex(({ version_id }) => id && version_id === id),
  )
}

export const isDecisionOrder = (part: Part): boolean => part.kind === 'order' && isDecision(part.order.bizType)

const isPaidOrder = (part: Part): boolean => isDecisionOrder(part) && part.kind === 'order' && !!part.order.isPaid

/** The plan takes the place of the offer that it was paid with. One that the user has left alone belongs to another question. */
function addAnalysis(conversation: Conversation, analysis: DecisionAnalysis, turn: Turn): Message {
  const message = { parts: [analysisPart(analysis)] }
  const paid = conversation.messages.findLast(({ parts }) => parts.some(isPaidOrder))
  const offer = paid ?? turn.replies.findLast(({ parts }) => parts.some(isDecisionOrder))
  return offer ? conversation.replace(offer, message) : turn.add(message)
}

function planAnalysis(data: Fields, conversation: Conversation, turn: Turn): void {
  const steps = planningStepsOf(data)
  if (!steps.length) return
  const known = findAnalysis(conversation, idsOf(data))
  if (known) Object.assign(known, { steps, activeStep: Math.min(known.activeStep, steps.length - 1) })
  else addAnalysis(conversation, { ...idsOf(data), steps, activeStep: 0, versions: [], selected: 0 }, turn)
}

function advance(data: Fields, conversation: Conversation): void {
  const planned = findPlanned(conversation, idsOf(data))
  if (planned) planned.activeStep = Math.max(planned.activeStep, stepOf(textOf(data.planing, data.planning), planned.steps))
}

/** Answers the message of the report, if there is one that was not there before. */
function takeVersions(data: Fields, conversation: Conversation, turn: Turn): Message | undefined {
  const versions = normalizeDecisionVersions(rowsOf(data.versions))
  const known = findPlanned(conversation, idsOf(data))
  if (!versions.length) {
    if (known) known.activeStep = known.steps.length
    return undefined
  }
  const finished = known?.versions.filter(isFinished).map(({ version_id }) => version_id) ?? []
  const { projectId, taskId } = idsOf(data)
  const report = {
    projectId: projectId || (known?.projectId ?? ''),
    taskId: taskId || (known?.taskId ?? ''),
    steps: [],
    activeStep: 0,
    versions,
    selected: selectedOf(data, versions),
  }
  if (known) Object.assign(known, report)
  const message = known ? messageOf(conversation, known) : addAnalysis(conversation, report, turn)
  return versions.some(version => isFinished(version) && !finished.includes(version.version_id)) ? message : undefined
}

/**
 * One version has begun, failed, or is there, and comes to the front, unless the user has stopped waiting for it. Answers the
 * message of what can be read.
 */
function takeVersion(data: Fields, conversation: Conversation): Message | undefined {
  const known = findAnalysis(conversation, idsOf(data))
  const [version] = normalizeDecisionVersions([data])
  // A plan tells more than an empty version.
  if (!known || !version || (known.steps.length && isGenerating(version))) return undefined
  const { projectId, taskId, versions } = known
  const index = versions.findIndex(({ version_id }) => version_id === version.version_id)
  const place = index < 0 ? versions.length : index
  const isAwaited = !isFailed(versions[index]) || isGenerating(version)
  const numbered = { ...version, version: version.version ?? versions[index]?.version ?? versions.length + 1 }
  Object.assign(known, {
    steps: [],
    versions: versions.toSpliced(place, 1, numbered),
    selected: isAwaited ? place : known.selected,
  })
  if (!isAwaited) return undefined
  const choice = { projectId, taskId, versionId: version.version_id }
  if (!isGenerating(version)) selectDecisionVersion(choice).catch(() => undefined)
  return isFinished(version) ? messageOf(conversation, known) : undefined
}

/** `onReport` is told where a new report stands among the messages, and whether it is the first of its analysis. */
export function analysisPushes(onReport: (index: number, isFirst: boolean) => void): ConversationRules['pushes'] {
  const tell = ({ messages }: Conversation, isFirst: boolean, message?: Message) =>
    message && onReport(messages.indexOf(message), isFirst)
  return {
    [AGENT_SOCKET_TYPES.ANALYSIS_PLAN]: ({ data, turn }, conversation) => planAnalysis(fieldsOf(data), conversation, turn),
    [AGENT_SOCKET_TYPES.ANALYSIS_PROGRESS]: ({ data }, conversation) => advance(fieldsOf(data), conversation),
    [AGENT_SOCKET_TYPES.ANALYSIS_VERSIONS]: ({ data, turn }, conversation) =>
      tell(conversation, true, takeVersions(fieldsOf(data), conversation, turn)),
    [AGENT_SOCKET_TYPES.ANALYSIS_VERSION]: ({ data }, conversation) =>
      tell(conversation, false, takeVersion(fieldsOf(data), conversation)),
  }
}

/** A record keeps all versions, or the one that it is about. */
function storedAnalysis(record: Fields): Part[] {
  const data = { ...record, ...fieldsOf(jsonOf(record.data)) }
  const listed = rowsOf(data.versions)
  const isVersion = ['result', 'status', 'version_id', 'versionId'].some(field => field in data)
  const versions = normalizeDecisionVersions(listed.length || !isVersion ? listed : [data])
  if (!versions.length) return []
  const current = textOf(data.currentPlanning, data.current_planning)
  const isPlanned = versions.length === 1 && isGenerating(versions[0]) && current
  const steps = isPlanned ? planningStepsOf(data) : []
  const analysis: DecisionAnalysis = {
    ...idsOf({ ...data, id: undefined }),
    steps,
    activeStep: Math.max(0, stepOf(current, steps)),
    versions: steps.length ? [] : versions,
    selected: selectedOf(data, versions),
  }
  return [analysisPart(analysis)]
}

export const ANALYSIS_RECORDS: ConversationRules['records'] = {
  [RECORD_TYPES.analysis]: storedAnalysis,
  [RECORD_TYPES.analysisVersions]: storedAnalysis,
  [RECORD_TYPES.analysisVersion]: storedAnalysis,
}

/** Only the newest report of a task can be computed again. */
export const isLatestAnalysis = (conversation: Conversation, analysis: DecisionAnalysis): boolean =>
  !analysis.taskId || analysesIn(conversation).findLast(({ taskId }) => taskId === analysis.taskId) === analysis
