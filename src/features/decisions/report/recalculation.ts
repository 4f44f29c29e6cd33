import { effectScope, watch } from 'vue'
import { adjustDecisionAnalysis, regenerateDecisionVersion, selectDecisionVersion, stopDecisionAnalysis } from '@/api/decisions'
import { isAnswered } from '@/core/answer'
import { toastError } from '@/core/toasts'
import { whileLoading } from '@/core/waiting'
import { fetchStored } from '@/features/conversation/stored/fetchStored'
import { rebuildMessagesFromHistory } from '@/features/conversation/stored/storedMessages'
import type { Conversation, Part } from '@/features/conversation/types'
import { TALK_RECORDS } from '@/features/secretary/records'
import { translateText } from '@/i18n'
import { confirm, showToast } from '@/platform/feedback'
import { within } from '@/platform/pause'
import {
  analysesIn,
  isAnalysis,
  isDecisionOrder,
  isLatestAnalysis,
  isRunning,
  messageOf,
  type DecisionAnalysis,
} from './analyses'
import { sameParameterValues, versionParameterValues, type ParameterValues } from './parameters'
import { asFailed, isFinished, isGenerating } from './reportModel'

const RECALC_WAIT_MS = 180_000
/** How long to look for what the server has stored, in milliseconds. */
const PATIENCE = 10_000

/** The projects whose end was asked for without an answer. */
const unansweredStops = new Set<string>()

/** Whether an analysis is to be deleted. What has been finished unheard is shown instead; what was paid for is asked about. */
async function isUnwanted(conversation: Conversation, analysis: DecisionAnalysis): Promise<boolean> {
  const { contents } = await within(PATIENCE, fetchStored({ id: conversation.logId, memoryId: conversation.id }))
  const parts = rebuildMessagesFromHistory(contents, TALK_RECORDS).flatMap(message => message.parts)
  const isOther = (part: Part) => isAnalysis(part) && part.analysis.taskId !== analysis.taskId
  const stored = parts.filter(isAnalysis).find(part => !isOther(part))?.analysis
  if (stored?.versions.some(isFinished)) {
    Object.assign(analysis, stored)
    return false
  }
  // An offer before another analysis was for that one.
  const isPaid = parts.slice(parts.findLastIndex(isOther) + 1).some(isDecisionOrder)
  const question = { title: '停止分析？', text: '这次分析会被删除，已付的金豆不会退回。', confirmText: '停止' }
  // It may come to its end meanwhile.
  return !isPaid || (!!(await confirm(question)) && !!analysis.steps.length)
}

async function stop(conversation: Conversation, analysis: DecisionAnalysis): Promise<void> {
  const { versions, projectId, steps } = analysis
  // The server can only forget all of an analysis. A report stays, though a version of it may have failed.
  if (!steps.length) {
    analysis.versions = versions.map(version => (isGenerating(version) ? asFailed(version) : version))
    if (versions.some(isFinished)) selectAnalysisVersion(analysis, versions.findLastIndex(isFinished))
  } else {
    try {
      if (!(await isUnwanted(conversation, analysis))) return
      await stopDecisionAnalysis(projectId)
    } catch (failure) {
      // What the server has forgotten at the first try it refuses to forget again.
      const isGone = isAnswered(failure) && unansweredStops.has(projectId)
      if (!isAnswered(failure)) unansweredStops.add(projectId)
      if (!isGone) return toastError(failure, '停止失败')
    }
    const message = messageOf(conversation, analysis)
    const notice = { kind: 'notice' as const, text: translateText('已停止决策分析') }
    if (message) message.parts = message.parts.map(part => (part.kind === 'analysis' ? notice : part))
  }
  showToast('已停止决策分析')
}

const followed = new WeakSet<Conversation>()

/** Nothing else is asked while an analysis of the conversation runs, also when another one is on the screen. */
export function followAnalyses(conversation: Conversation): void {
  if (followed.has(conversation)) return
  followed.add(conversation)
  const running = () => analysesIn(conversation).findLast(isRunning)
  effectScope(true).run(() =>
    watch(
      running,
      (analysis, _, onCleanup) => {
        const message = analysis && messageOf(conversation, analysis)
        if (!message) return
        let isStopping = false
        const end = conversation.begin({
          message,
          refusal: translateText('正在分析中，请稍候'),
          locks: true,
          stop({ leaveRunning } = {}) {
            if (leaveRunning || isStopping) return false
            isStopping = true
            void stop(conversation, analysis).finally(() => (isStopping = false))
            return false
          },
        })
        onCleanup(end)
      },
      { immediate: true, flush: 'sync' },
    ),
  )
}

/** Covers the page until the server says something about the analysis, or the user has waited enough. */
async function awaitVersion(analysis: DecisionAnalysis, text: string, request: () => Promise<unknown>): Promise<void> {
  let stopWatching = () => {}
  const hasVersion = new Promise<unknown>(resolve => (stopWatching = watch(() => analysis.versions, resolve)))
  // The version may come though the request's answer is lost.
  const isOver = () => Promise.race([hasVersion, request().then(() => hasVersion)])
  try {
    await whileLoading(() => within(RECALC_WAIT_MS, isOver(), '等待计算结果超时，请重试'), text)
  } catch (failure) {
    underWay.delete(analysis)
    toastError(failure)
  } finally {
    stopWatching()
  }
}

/** The parameters that the server computes with, until their version comes. On a slow line the same are not sent twice. */
const underWay = new WeakMap<DecisionAnalysis, { wanted: ParameterValues; answer: Promise<unknown> }>()

function adjust(analysis: DecisionAnalysis, wanted: ParameterValues): Promise<unknown> {
  const known = underWay.get(analysis)
  if (known && sameParameterValues(wanted, known.wanted)) return known.answer
  const answer = adjustDecisionAnalysis(analysis, wanted)
  const forget = () => void underWay.delete(analysis)
  underWay.set(analysis, { wanted, answer })
  answer.catch(forget)
  watch(() => analysis.versions, forget, { once: true, flush: 'sync' })
  return answer
}

/** Says why the analysis cannot be computed again now. */
function refusal(conversation: Conversation, analysis: DecisionAnalysis): string {
  if (!isLatestAnalysis(conversation, analysis)) return '请在当前任务最新的分析卡片上操作'
  if (!analysis.projectId || !analysis.taskId) return '缺少项目或任务信息，无法重算'
  return analysesIn(conversation).some(isRunning) ? '正在分析中，请稍候' : ''
}

export function selectAnalysisVersion(analysis: DecisionAnalysis, index: number): void {
  const versionId = analysis.versions[index]?.version_id
  if (index === analysis.selected) return
  analysis.selected = index
  const { projectId, taskId } = analysis
  // The user reads on, whether the server remembers it or not.
  if (versionId && projectId && taskId) selectDecisionVersion({ projectId, taskId, versionId }).catch(() => undefined)
}

export async function recalculateAnalysis(
  conversation: Conversation,
  analysis: DecisionAnalysis,
  wanted: ParameterValues,
): Promise<void> {
  const reason = refusal(conversation, analysis)
  if (reason) return showToast(reason)
  const { versions, selected } = analysis
  const matches = versions.map(
    version => isFinished(version) && sameParameterValues(wanted, versionParameterValues(version.resultParsed!)),
  )
  if (matches[selected]) return showToast('当前已是该参数对应的版本')
  if (matches.includes(true)) {
    selectAnalysisVersion(analysis, matches.indexOf(true))
    return showToast('已有相同参数的版本，已为您切换')
  }
  await awaitVersion(analysis, '正在重新计算中...', () => adjust(analysis, wanted))
}

export async function regenerateAnalysisVersion(
  conversation: Conversation,
  analysis: DecisionAnalysis,
  versionId: string,
): Promise<void> {
  const reason = versionId ? refusal(conversation, analysis) : '缺少版本信息'
  if (reason) return showToast(reason)
  await awaitVersion(analysis, '正在重新生成...', () => regenerateDecisionVersion(versionId))
}
