import type { ExecutionRecord } from '@/core/executionRecords'
import { openPage, pageUrl } from '@/platform/pages'

type KnownRecord = Pick<ExecutionRecord, 'id'> & Partial<Omit<ExecutionRecord, 'eventId'>>

/** Shows a background task with what is known of it so far. */
export const openExecutionRecord = (record: KnownRecord): boolean =>
  openPage(
    pageUrl('/packageQuorvaneai/pages/executeRecordDetail/executeRecordDetail', {
      taskId: record.id,
      name: record.name,
      fileUrl: record.fileUrl,
      fileUrlView: record.fileUrlView,
      createTime: record.createTime ?? record.time,
      agentType: record.agentType,
      type: record.type,
      fileSize: record.fileSize,
      status: record.status,
      progress: record.progress,
      reason: record.reason,
    }),
  )
