import type { ExecutionRecord } from '@/core/executionRecords'
import { openPage, pageUrl } from '@/platform/pages'

type KnownRecord = Partial<Omit<ExecutionRecord, 'id' | 'time'>> & { id: string | number; time?: string | number }

/** Shows a background task with what is known of it so far. */
export const openExecutionRecord = (record: KnownRecord): boolean =>
  openPage(
    pageUrl('/packageQuorvaneai/pages/executeRecordDetail/executeRecordDetail', {
      taskId: record.id,
      name: record.name,
      fileUrl: record.fileUrl,
      fileUrlView: record.fileUrlView,
      createTime: record.time || undefined,
      agentType: record.agentType,
      type: record.type,
      fileSize: record.fileSize,
      status: record.status,
      progress: record.progress,
      reason: record.reason,
    }),
  )
