import { effectScope, watch } from 'vue'
import { adjustDecisionAnalysis, regenerateDecisionVersion, selectDecisionVersion, stopDecisionAnalysis } from '@/api/decisions'
import { isAnswered } from '@/core/answer'
import { toastError } from '@/core/toasts'
import { whileLoading } from '@/core/waiting'
import type { Conversation } from '@/features/conversation/types'
import { translateText } from '@/i18n'
import { showToast } from '@/platform/feedback'
import { within } from '@/platform/pause'
import { analysesIn, isLatestAnalysis, isRunning, messageOf, type DecisionAnalysis } from './analyses'
import { sameParameterValues, versionParameterValues, type ParameterValues } from './parameters'
import { asFailed, isFinished, isGenerating } from './reportModel'

const RECALC_WAIT_MS = 180_000

/** The projects whose end was asked for without an answer. */
const unansweredStops = new Set<string>()

async function stop(conversation: Conversation, analysis: DecisionAnalysis): Promise<void> {
  const { versions, projectId } = analysis
  // The server can only forget all of an analysis. What it has finished is worth more than what it is at.
  if (versions.some(isFinished)) {
    analysis.versions = versions.map(version => (isGenerating(version) ? asFailed(version) : version))
    selectAnalysisVersion(analysis, versions.findLastIndex(isFinished))
  } else {
    try {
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
        message.state = 'streaming'
        let isStopping = false
        const end = conversation.begin({
          refusal: translateText('正在分析中，请稍候'),
          locks: true,
          stop({ leaveRunning } = {}) {
            if (leaveRunning || isStopping) return false
            isStopping = true
            void stop(conversation, analysis).finally(() => (isStopping = false))
            return false
          },
        })
        onCleanup(() => {
          message.state = 'done'
          end()
        })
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
    toastError(failure)
  } finally {
    stopWatching()
  }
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
  await awaitVersion(analysis, '正在重新计算中...', () => adjustDecisionAnalysis(analysis, wanted))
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
