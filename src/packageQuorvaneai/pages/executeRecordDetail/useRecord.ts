import { computed } from 'vue'
import { loadExecutionRecords } from '@/api/executionRecords'
import { fieldsOf, numberOf, textOf } from '@/core/answer'
import { executionProgress, executionRecords, executionStatusText } from '@/core/executionRecords'
import { decisionReportTypeLabel, decisionTypeFromUrl } from '@/features/decisions/reportTypes'
import { fileTypeOf } from '@/features/files/fileTypes'
import { usePage } from '@/platform/pages'
import { storage } from '@/platform/storage'

const DECISION_PDF_KEY = 'executeRecordDetailDecisionPdfPrefill'

/** The report that a conversation hands over; it is read once. */
function takeDecisionPdf() {
  const { fileUrl, fileUrlView } = fieldsOf(storage.get(DECISION_PDF_KEY))
  storage.remove(DECISION_PDF_KEY)
  return { fileUrl: textOf(fileUrl, fileUrlView), fileUrlView: textOf(fileUrlView, fileUrl) }
}

const ENDED = [1, 2, 3, 5]
const WITHOUT_RESULT = [2, 3, 5]

/** What the page was opened with, until the server and the task itself tell more. */
export function useRecord() {
  const { query } = usePage()
  const taskId = textOf(query.taskId, query.id)
  const handedOver = query.decisionPdfPrefill === '1' ? takeDecisionPdf() : undefined
  const live = computed(() => executionRecords.value.find(({ id }) => id === taskId))
  if (taskId) loadExecutionRecords().catch(() => undefined)

  return computed(() => {
    const known = live.value
    const fileUrl = textOf(known?.fileUrl, handedOver?.fileUrl, query.fileUrl)
    const viewable = fileTypeOf(fileUrl).kind === 'office' ? '' : fileUrl
    const fileUrlView = textOf(known?.fileUrlView, handedOver?.fileUrlView, query.fileUrlView, viewable)
    const type = textOf(known?.type, query.type)
    const kinds = [fileUrl, fileUrlView].map(address => fileTypeOf(address).kind)
    // Stored files often have no ending; then the task's own kind tells.
    const kind: 'image' | 'video' | 'document' = kinds.includes('image')
      ? 'image'
      : kinds.includes('video')
        ? 'video'
        : kinds.every(one => one === 'other') && (type === '1' || type === '2')
          ? type === '1'
            ? 'image'
            : 'video'
          : 'document'
    const status = known?.status ?? (query.status ? numberOf(query.status) : fileUrl || fileUrlView ? 1 : 0)
    const decisionType = numberOf(query.decisionType) || decisionTypeFromUrl(fileUrl) || decisionTypeFromUrl(fileUrlView)
    const task = {
      status,
      progress: known?.progress ?? query.progress,
      estimatedRemainingSeconds: known?.estimatedRemainingSeconds,
    }
    return {
      taskId,
      fileUrl,
      fileUrlView,
      kind,
      name: textOf(known?.name, query.name, query.fileName, decisionReportTypeLabel(decisionType)),
      createTime: known?.createTime ?? known?.time ?? textOf(query.createTime, query.time),
      isRunning: !fileUrl && !fileUrlView && !ENDED.includes(status),
      isFailed: status === 3 || status === 5,
      hasNoResult: WITHOUT_RESULT.includes(status),
      progress: executionProgress(task),
      statusText: executionStatusText(task),
      /** A report of a decision: it has no conversation to go back to. */
      decisionOnly: ['1', 'true'].includes(query.hideContinueChat ?? '') || !!decisionReportTypeLabel(decisionType),
    }
  })
}
