import { computed } from 'vue'
import { loadExecutionRecords } from '@/api/executionRecords'
import { numberOf, textOf, timeOf } from '@/core/answer'
import { resolveAssetUrl } from '@/core/assets'
import { executionProgress, executionRecords, executionStatusText } from '@/core/executionRecords'
import { useLoad } from '@/core/useLoad'
import { takeDecisionPdf } from '@/features/decisions/reportPdf'
import { decisionReportTypeLabel, decisionTypeFromUrl } from '@/features/decisions/reportTypes'
import { fileTypeOf, getFileExtension } from '@/features/files/fileTypes'
import { useSeenNotices } from '@/features/notices/useSeenNotices'
import { translateText } from '@/i18n'
import { usePage } from '@/platform/pages'

type Kind = 'image' | 'video' | 'document'
const TASK_KINDS: Record<string, Kind | undefined> = { 1: 'image', 2: 'video' }

function mediaKindOf(address: string): Kind | undefined {
  const { kind } = fileTypeOf(address)
  return kind === 'image' || kind === 'video' ? kind : undefined
}

const ENDED = [1, 2, 3, 5]
const WITHOUT_RESULT = [2, 3, 5]

/** What the page was opened with, until the server and the task itself tell more. */
export function useRecord() {
  const { query } = usePage()
  const taskId = textOf(query.taskId, query.id)
  const handedOver = query.decisionPdfPrefill === '1' ? takeDecisionPdf() : undefined
  const live = computed(() => executionRecords.value.find(({ id }) => id === taskId))
  const records = useLoad(loadExecutionRecords)
  if (taskId) void records.run()
  useSeenNotices(({ id }) => String(id) === taskId)

  const record = computed(() => {
    const known = live.value
    const fileUrl = textOf(known?.fileUrl, handedOver?.fileUrl, query.fileUrl)
    const { kind: fileKind, viewer } = fileTypeOf(fileUrl)
    // Office files of the oldest formats can only be downloaded.
    const viewable = fileKind === 'office' && !viewer ? '' : fileUrl
    const fileUrlView = textOf(known?.fileUrlView, handedOver?.fileUrlView, query.fileUrlView, viewable)
    const type = textOf(known?.type, query.type)
    const source = mediaKindOf(fileUrl) ? fileUrl : fileUrlView || fileUrl
    // Stored files often have no ending; then the task's own kind tells.
    const kind = mediaKindOf(source) ?? (getFileExtension(source) ? undefined : TASK_KINDS[type]) ?? 'document'
    const status = known?.status ?? (query.status ? numberOf(query.status) : fileUrl || fileUrlView ? 1 : 0)
    const reportLabel = decisionReportTypeLabel(
      numberOf(query.decisionType) || decisionTypeFromUrl(fileUrl) || decisionTypeFromUrl(fileUrlView),
    )
    const task = {
      status,
      progress: known?.progress ?? query.progress,
      estimatedRemainingSeconds: known?.estimatedRemainingSeconds,
    }
    const hasFile = !!fileUrl || !!fileUrlView
    // What a conversation has handed over is gone when the page is loaded anew.
    const isLost = handedOver && !hasFile
    const madeAt = textOf(query.createTime, query.time)
    return {
      taskId: isLost ? '' : taskId,
      /** The server's list may yet tell of it. */
      isUnknown: !known && !query.status && !hasFile,
      fileUrl,
      fileUrlView,
      /** What the page shows, or a document's preview. */
      source: resolveAssetUrl(source),
      kind,
      /** Slides are wider than high. */
      isDeck: type === '0',
      name: textOf(known?.name === translateText('未命名') ? '' : known?.name, query.name, query.fileName, reportLabel),
      time: known?.time || numberOf(madeAt) || timeOf(madeAt),
      isRunning: !hasFile && !ENDED.includes(status),
      isFailed: status === 3 || status === 5,
      reason: textOf(known?.reason, query.reason),
      hasNoResult: WITHOUT_RESULT.includes(status),
      progress: executionProgress(task),
      statusText: executionStatusText(task),
      /** A report of a decision: it has no conversation to go back to. */
      decisionOnly: ['1', 'true'].includes(query.hideContinueChat ?? '') || !!reportLabel,
    }
  })
  return { record, records }
}
