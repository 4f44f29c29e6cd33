import { shallowRef } from 'vue'
import { translateText } from '@/i18n'
import { fieldsOf, numberOf } from './answer'
import { upsertGlobalNotice } from './notices'
import { onSessionEnd } from './session'

/** A task that the AI works on in the background: a presentation, picture, video, report and the like. */
export interface ExecutionRecord {
  id: string | number
  /** The conversation that it belongs to; empty when the server did not say. */
  memoryId: string
  name: string
  /** In percent. */
  progress: string
  /** 0 running, 1 done, 2 cancelled, 3 and 5 failed. */
  status: number
  userId?: string | number
  /** The kind of the task, as the server counts them. */
  type?: string | number
  time: number | string
  createTime?: number | string
  fileUrl?: string
  fileUrlView?: string
  fileSize?: string | number
  reason?: string
  description?: string
  /** What the server tells the user while the task runs. */
  tipMsg?: string
  agentType?: string | number
  estimatedRemainingSeconds?: number
  /** Where the server wants the end announced. */
  notificationTargets?: string[]
  /** Names the push that brought the record. */
  eventId?: string
}

/** The tasks of the signed-in account, newest first. A changed record is a new object in its old place. */
export const executionRecords = shallowRef<readonly ExecutionRecord[]>([])
onSessionEnd(() => (executionRecords.value = []))

const isGiven = (value: unknown): boolean => value !== undefined && value !== null
const ifGiven = <T>(value: unknown, read: (value: unknown) => T): T | undefined => (isGiven(value) ? read(value) : undefined)

/** What a push or a row of the server says of a task. A field that it leaves out is absent here too. */
export function readExecutionRecord(source: unknown): Partial<ExecutionRecord> {
  const given = fieldsOf(source)
  const createTime = given.createTime ?? given.time
  const record = {
    id: given.id,
    userId: given.userId,
    fileUrl: given.fileUrl,
    fileUrlView: given.fileUrlView,
    fileSize: given.fileSize,
    reason: given.reason,
    description: given.description,
    agentType: given.agentType,
    notificationTargets: given.notificationTargets,
    memoryId: ifGiven(given.memoryId, String),
    name: ifGiven(given.name, String),
    progress: Number(given.status) === 1 ? '100' : ifGiven(given.progress, String),
    status: ifGiven(given.status, numberOf),
    // A push that the app passes on carries its own number as `type`.
    type: given.kind ?? given.type,
    time: createTime,
    createTime,
    tipMsg: given.tipMsg ?? given.tipsMsg,
    estimatedRemainingSeconds: ifGiven(given.estimatedRemainingSeconds, numberOf),
    eventId: given.notificationEventId,
  }
  return Object.fromEntries(Object.entries(record).filter(([, value]) => isGiven(value)))
}

const blankRecord = () => ({
  memoryId: '',
  name: translateText('未命名'),
  progress: '0',
  status: 0,
  userId: undefined,
  type: undefined,
  time: Date.now(),
  createTime: undefined,
})

const findRecord = (id: unknown) => executionRecords.value.find(record => String(record.id) === String(id))

const replaceRecord = (old: ExecutionRecord, record: ExecutionRecord) =>
  (executionRecords.value = executionRecords.value.map(other => (other === old ? record : other)))

/** Whether the server wants the end of a task announced on every page. */
export const targetsGlobalNotice = ({ notificationTargets: targets }: { notificationTargets?: unknown }): boolean =>
  !Array.isArray(targets) || !targets.length || targets.includes('GLOBAL_NOTICE')

function announce(record: ExecutionRecord, push: Partial<ExecutionRecord>): void {
  const hasEnded = push.status === 1 || push.status === 3
  if (!hasEnded || !targetsGlobalNotice(push)) return
  upsertGlobalNotice({ ...record, name: record.name || translateText('未命名'), eventId: push.eventId })
}

/**
 * Takes a whole record: what it leaves out falls back to its blank value. Its end is announced, unless `announces` is
 * false; then this throws when the notice could not be stored.
 */
export function upsertExecutionRecord(pushed: unknown, { announces = true } = {}): void {
  const push = readExecutionRecord(pushed)
  if (push.id === undefined) return
  const known = findRecord(push.id)
  const record = { ...known, ...blankRecord(), ...push } as ExecutionRecord
  if (known) replaceRecord(known, record)
  else executionRecords.value = [record, ...executionRecords.value]
  if (announces) announce(record, push)
}

/** Takes news of a task: only what they name changes. A task that the list does not hold is announced, never added. */
export function updateExecutionRecord(pushed: unknown): void {
  const push = readExecutionRecord(pushed)
  if (push.id === undefined) return
  if (!push.name?.trim()) delete push.name
  const known = findRecord(push.id)
  const record = { ...blankRecord(), ...known, ...push } as ExecutionRecord
  if (known) replaceRecord(known, record)
  announce(record, push)
}

/** Takes the server's list in place of all that was known; anything but a list empties it. */
export function replaceExecutionRecords(rows: unknown): void {
  executionRecords.value = Array.isArray(rows)
    ? rows.map(row => ({ ...blankRecord(), ...readExecutionRecord(row) }) as ExecutionRecord)
    : []
}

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
