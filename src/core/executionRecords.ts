import { shallowRef } from 'vue'
import { translateText } from '@/i18n'
import { fieldsOf, firstOf, numberOf, textOf, timeOf, type Fields } from './answer'
import { upsertGlobalNotice } from './notices'
import { onSessionEnd } from './sessionLife'

/** A task that the AI works on in the background: a presentation, picture, video, report and the like. */
export interface ExecutionRecord {
  id: string
  /** The conversation that it belongs to; empty when the server did not say. */
  memoryId: string
  name: string
  /** In percent. */
  progress: string
  /** 0 running, 1 done, 2 cancelled, 3 and 5 failed. */
  status: number
  /** When it was begun, in milliseconds; 0 when the server does not say. */
  time: number
  /** The kind of the task, as the server counts them. */
  type?: string
  fileUrl?: string
  fileUrlView?: string
  fileSize?: string
  reason?: string
  description?: string
  /** What the server tells the user while the task runs. */
  tipMsg?: string
  agentType?: string
  estimatedRemainingSeconds?: number
  /** The same in words, where the server counts no seconds. */
  remainTimeText?: string
  /** Where its card stands in the conversation, counted from 1. */
  cardIndex?: number
  /** Where the server wants the end announced. */
  notificationTargets?: string[]
}

/** The tasks of the signed-in account, newest first. A changed record is a new object in its old place. */
export const executionRecords = shallowRef<readonly ExecutionRecord[]>([])
onSessionEnd(() => (executionRecords.value = []))

const isGiven = (value: unknown): boolean => value !== undefined && value !== null
const textIn = (value: unknown) => (isGiven(value) ? textOf(value) : undefined)
/** The statuses that tasks have; other numbers say nothing. */
const STATUSES = [0, 1, 2, 3, 5]
const numberIn = (value: unknown) => (isGiven(value) ? numberOf(value) : undefined)

/** How long a task still takes: seconds, which older tasks call otherwise, or ready words. */
function remainingTimeIn({ estimatedRemainingSeconds, remainTime, estimatedTime, remainTimeText }: Fields) {
  if (numberOf(estimatedRemainingSeconds) > 0) return { estimatedRemainingSeconds: numberOf(estimatedRemainingSeconds) }
  const time = firstOf(remainTime, estimatedTime, remainTimeText) ?? estimatedRemainingSeconds
  if (!isGiven(time)) return {}
  const seconds = numberOf(time, NaN)
  return Number.isNaN(seconds)
    ? { estimatedRemainingSeconds: 0, remainTimeText: textOf(time) }
    : { estimatedRemainingSeconds: seconds }
}

/** What a push or a row of the server says of a task. A field that it leaves out is absent here too. */
export function readExecutionRecord(source: unknown): Partial<ExecutionRecord> {
  const given = fieldsOf(source)
  const record: Partial<ExecutionRecord> = {
    id: textOf(given.id) || undefined,
    memoryId: textIn(given.memoryId),
    name: textIn(given.name),
    progress: Number(given.status) === 1 ? '100' : textIn(given.progress),
    status: STATUSES.find(status => isGiven(given.status) && status === Number(given.status)),
    time: timeOf(given.createTime ?? given.time) || undefined,
    // A push that the app passes on carries its own number as `type`.
    type: textIn('kind' in given ? given.kind : given.type),
    fileUrl: textIn(given.fileUrl),
    fileUrlView: textIn(given.fileUrlView),
    fileSize: textIn(given.fileSize),
    reason: textIn(given.reason),
    description: textIn(given.description),
    tipMsg: textIn(given.tipMsg ?? given.tipsMsg),
    agentType: textIn(given.agentType),
    ...remainingTimeIn(given),
    cardIndex: numberIn(given.cardIndex),
    notificationTargets: Array.isArray(given.notificationTargets) ? given.notificationTargets : undefined,
  }
  return Object.fromEntries(Object.entries(record).filter(([, value]) => isGiven(value)))
}

const blankRecord = () => ({
  id: '',
  memoryId: '',
  name: translateText('未命名'),
  progress: '0',
  status: 0,
  time: 0,
  type: undefined,
})

/** A task as a whole record of the server tells it. */
export const wholeExecutionRecord = (source: unknown): ExecutionRecord => ({ ...blankRecord(), ...readExecutionRecord(source) })

const findRecord = (id: string) => executionRecords.value.find(record => record.id === id)

const replaceRecord = (old: ExecutionRecord, record: ExecutionRecord) =>
  (executionRecords.value = executionRecords.value.map(other => (other === old ? record : other)))

/** Whether the server wants the end of a task announced on every page. */
export const targetsGlobalNotice = ({ notificationTargets: targets }: { notificationTargets?: unknown }): boolean =>
  !Array.isArray(targets) || !targets.length || targets.includes('GLOBAL_NOTICE')

/** An end is one notice, however many pushes tell of it. */
function announce(record: ExecutionRecord, push: Partial<ExecutionRecord>): void {
  const hasEnded = push.status === 1 || push.status === 3
  if (!hasEnded || !targetsGlobalNotice(push)) return
  upsertGlobalNotice({ ...record, name: record.name || translateText('未命名'), time: record.time || Date.now() })
}

/**
 * Takes a whole record: what it leaves out falls back to its blank value. Its end is announced, unless `announces` is
 * false; then this throws when the notice could not be stored.
 */
export function upsertExecutionRecord(pushed: unknown, { announces = true } = {}): void {
  const push = wholeExecutionRecord(pushed)
  if (!push.id) return
  const known = findRecord(push.id)
  // The first that is heard of a task is taken for its beginning.
  const record = { ...known, ...push, time: push.time || known?.time || Date.now() }
  if (known) replaceRecord(known, record)
  else executionRecords.value = [record, ...executionRecords.value]
  if (announces) announce(record, push)
}

/** Takes news of a task: only what they name changes. A task that the list does not hold is announced, never added. */
export function updateExecutionRecord(pushed: unknown): void {
  const news = readExecutionRecord(pushed)
  if (!news.id) return
  if (!news.name) delete news.name
  const known = findRecord(news.id)
  const record = { ...blankRecord(), ...known, ...news }
  if (known) replaceRecord(known, record)
  announce(record, news)
}

/** Takes the server's list in place of all that was known. */
export function replaceExecutionRecords(records: readonly ExecutionRecord[]): void {
  executionRecords.value = records
}

export const isRunningTask = ({ status }: Pick<ExecutionRecord, 'status'>): boolean => ![1, 2, 3, 5].includes(status)

/** In percent. A task that has just begun already shows some. */
export const executionProgress = ({ progress }: { progress?: unknown }): number =>
  Math.min(100, Math.max(0, numberOf(progress) || 10))

export function executionStatusText(record: { status?: unknown; estimatedRemainingSeconds?: unknown }): string {
  const status = numberOf(record.status)
  if (status === 1) return translateText('已完成')
  if (status === 2) return translateText('已取消')
  if (status === 3 || status === 5) return translateText('生成失败')
  const seconds = Math.ceil(numberOf(record.estimatedRemainingSeconds))
  if (seconds <= 0) return translateText('生成中')
  return seconds < 60
    ? translateText('生成中 预计还需 {count} 秒', { count: seconds })
    : translateText('生成中 预计还需 {count} 分钟', { count: Math.ceil(seconds / 60) })
}

/** How long a task still takes, to the second; empty when nobody knows. */
export function remainingTimeText({ estimatedRemainingSeconds, remainTimeText = '' }: Partial<ExecutionRecord>): string {
  const all = Math.floor(numberOf(estimatedRemainingSeconds))
  if (all <= 0) return remainTimeText
  const [minutes, seconds] = [Math.floor(all / 60), all % 60]
  if (!minutes) return translateText('预计还有{seconds}秒', { seconds })
  return seconds
    ? translateText('预计还有{minutes}分{seconds}秒', { minutes, seconds })
    : translateText('预计还有{minutes}分钟', { minutes })
}
