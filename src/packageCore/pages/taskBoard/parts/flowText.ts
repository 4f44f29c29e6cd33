import type { TaskFlowRecord } from '@/api/tasks'
import { translateText } from '@/i18n'
import { TASK_FINISH_STATUS } from './taskState'

const CHANGES = ['延期', '流转', '指派']

export const flowKind = ({ finishStatus, outStatus }: TaskFlowRecord): string =>
  (finishStatus === 5 ? CHANGES[outStatus] : TASK_FINISH_STATUS[finishStatus]) ?? '未知'

/** The days of a time that is written as one text. */
const daysIn = (range: string): string =>
  [...range.matchAll(/\d{4}-\d\d?-\d\d?/g)].map(([day]) => day).join(` ${translateText('~')} `)

/** What an entry tells, by its name; which of it counts depends on what has happened. */
export function flowRows({ outStatus, ...record }: TaskFlowRecord): [name: string, text: string][] {
  const isChange = [0, 1, 2].includes(outStatus)
  const tellsProgress = [1, 2].includes(outStatus) || (outStatus === 0 && record.progress !== undefined)
  const rows: [string, string | false][] = [
    ['任务进度', tellsProgress && `${record.progress ?? 0}%`],
    ['原起止时间', outStatus < 2 && daysIn(record.oldStartAndEndTime)],
    ['起止时间', daysIn(record.newStartAndEndTime)],
    ['执行人', isChange && record.operateUser],
    ['操作者', translateText('AI调整')],
    ['备注', record.remark],
  ]
  return rows.filter((row): row is [string, string] => !!row[1])
}
