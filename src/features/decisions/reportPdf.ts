import { fieldsOf, textOf } from '@/core/answer'
import { openPage, pageUrl } from '@/platform/pages'
import { storage } from '@/platform/storage'

const DECISION_PDF_KEY = 'executeRecordDetailDecisionPdfPrefill'

/** Shows a report that came as a document on the page of background tasks. */
export function openDecisionPdf({
  taskId,
  pdfUrl,
  decisionType,
  name,
}: {
  taskId: string
  pdfUrl: string
  decisionType: number
  name: string
}) {
  storage.set(DECISION_PDF_KEY, { fileUrl: pdfUrl, fileUrlView: pdfUrl, at: Date.now() })
  const known = Object.entries({ taskId, name, decisionType }).filter(([, value]) => value)
  openPage(
    pageUrl('packageQuorvaneai/pages/executeRecordDetail/executeRecordDetail', {
      decisionPdfPrefill: 1,
      hideContinueChat: 1,
      type: 3,
      ...Object.fromEntries(known),
    }),
  )
}

/** The report that a conversation has handed over; it is read once. */
export function takeDecisionPdf() {
  const { fileUrl, fileUrlView } = fieldsOf(storage.get(DECISION_PDF_KEY))
  storage.remove(DECISION_PDF_KEY)
  return { fileUrl: textOf(fileUrl, fileUrlView), fileUrlView: textOf(fileUrlView, fileUrl) }
}
