import { fieldsOf, firstOf, isRecord, numberOf, rowsOf, splitTexts, textOf, timeOf, type Fields } from '@/core/answer'
import { localTime } from '@/core/dates'
import { httpGet, httpPost, httpPut } from '@/core/request'
import { personOf, type TaskPerson } from './tasks'

/** What a member says about how far they are. */
export interface ProgressLog {
  /** Empty where the server doesn't name it; nobody can change or judge it then. */
  id: string
  content: string
  progress: number
  /** What was reported, where the publisher has set another progress. */
  oldProgress?: number
  files: string[]
  /** See `PROGRESS_LOG_STATUS`. */
  status: number
  reason: string
  createTime: string
  auditTime: string
}

const readLog = (log: Fields): ProgressLog => ({
  id: textOf(log.id, log.logId),
  content: textOf(log.content),
  progress: numberOf(log.progress),
  oldProgress: firstOf(log.oldProgress) === undefined ? undefined : numberOf(log.oldProgress),
  files: splitTexts(log.filePaths),
  status: numberOf(log.status, NaN),
  reason: textOf(log.reason),
  createTime: localTime(log.createTime),
  auditTime: localTime(log.auditTime, log.updateTime, log.modifyTime, log.createTime),
})

/** What one member has reported about a task, the newest first. */
export interface TaskProgressRecord extends TaskPerson {
  logs: ProgressLog[]
}

export async function listProgressLogs(taskId: string): Promise<TaskProgressRecord[]> {
  const { data } = fieldsOf(await httpGet('/ai/progressLogs/queryByTaskId', { taskId }, { accept: { zero: true } }))
  // The record of one member may come without a list around it.
  return rowsOf(isRecord(data) ? [data] : data).map(record => ({
    ...personOf(record),
    logs: rowsOf(record.taskProgressLogDataVos)
      .map(readLog)
      .sort((one, other) => timeOf(other.createTime) - timeOf(one.createTime)),
  }))
}

interface NewReport {
  taskId: string
  content: string
  /** Addresses joined by commas. */
  filePaths: string
  progress: number
}

/** A new report on a task. */
export const commitProgressLog = (report: NewReport): Promise<unknown> =>
  httpPost('/ai/progressLogs/commitAudit', report, { accept: { zero: true } })

/** Only as long as the publisher has not judged it. */
export const updateProgressLog = (report: { id: string; content: string; progress: number }): Promise<unknown> =>
  httpPut('/ai/progressLogs/update', report, { accept: { zero: true }, sets: `report/${report.id}` })

/** Reports on several tasks at once. */
export const saveProgressLogs = (reports: readonly NewReport[]): Promise<unknown> =>
  httpPost('/ai/progressLogs/saveLogs', reports, { accept: true })

/** 1 passes a report, 2 rejects it and 3 sets another progress; both of these with a reason. */
export const auditProgressLog = (verdict: {
  logId: string
  status: 1 | 2 | 3
  reason: string
  progress?: number
}): Promise<unknown> => httpPost('/ai/progressLogs/audit', verdict, { accept: { zero: true } })
