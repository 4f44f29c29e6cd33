import { dataOf, firstOf, numberOf, rowsOf, textOf, type Fields } from '@/core/answer'
import { localDay, localTime } from '@/core/dates'
import { httpGet, httpPost } from '@/core/request'
import { recordIn } from './circle'

/** Where an application stands. Some servers write the word, others its number. */
export const RESOURCE_STATUS = {
  pending: { code: 10, label: '待客服跟进（已提交）' },
  evaluating: { code: 20, label: '评估中' },
  accepted: { code: 30, label: '已接单' },
  rejected: { code: 31, label: '已拒单' },
  processing: { code: 40, label: '对接中/服务中' },
  meeting: { code: 50, label: '安排会议' },
  completed: { code: 60, label: '完成对接' },
  cancelled: { code: 90, label: '已撤回' },
} as const

export type ResourceStatus = keyof typeof RESOURCE_STATUS
const STATUSES = Object.keys(RESOURCE_STATUS) as ResourceStatus[]

/** What the user has asked to be put in touch with. */
interface ResourceApplication {
  id: string
  orderNo: string
  company: string
  resource: string
  /** A day, or whatever the server writes. */
  wishedDate: string
  time: string
  /** Undefined for a state that is not known here; such an application still waits. */
  status?: ResourceStatus
  /** What has been done, with the time and a remark, in this order. */
  steps: { status: ResourceStatus; time: string; remark: string }[]
}

/** Moments in milliseconds stand for their day. */
const dayOf = (value: unknown): string => (typeof value === 'number' ? localDay(value) : localTime(value))

/** The way of an application; the fields tell when it got so far where it has no list of steps. */
const STEP_TIMES: readonly [ResourceStatus, string][] = [
  ['pending', 'submitTime'],
  ['evaluating', ''],
  ['accepted', 'acceptTime'],
  ['processing', 'processingTime'],
  ['meeting', 'meetingTime'],
  ['completed', 'completeTime'],
]

export function resourceApplicationOf(row: Fields): ResourceApplication {
  const written = firstOf(...[row.status, row.statusKey, row.orderStatus].map(value => value || undefined))
  const status = STATUSES.find(one => one === written || RESOURCE_STATUS[one].code === Number(written))
  const told = rowsOf(row.steps)
  const steps = STEP_TIMES.map(([step, field], i) => ({
    status: step === 'accepted' && status === 'rejected' ? 'rejected' : step,
    time: dayOf(firstOf(told[i]?.time, told[i]?.updateTime, told[i]?.createTime, row[field])),
    remark: textOf(told[i]?.remark, told[i]?.note, told[i]?.comment),
  }))
  return {
    id: textOf(row.id, row.orderId),
    orderNo: textOf(row.orderNo, row.orderNumber, row.orderCode),
    company: textOf(row.intentCompany, row.company),
    resource: textOf(row.expectResourceDesc, row.resource),
    wishedDate: dayOf(firstOf(row.expectDockingTime, row.expectTime, row.expectDate)),
    time: dayOf(firstOf(row.submitTime, row.createTime, row.createDate)),
    status,
    steps: steps.filter(({ time, remark }, i) => !i || time || remark),
  }
}

/** This path calls the page number `page` and the page's size `limit`. */
export const listResourceApplications = async (query: { pageNum: number; pageSize: number }): Promise<ResourceApplication[]> =>
  rowsOf(await httpGet('/client/resource/list', { page: query.pageNum, limit: query.pageSize })).map(resourceApplicationOf)

/** Undefined when there is no such application. */
export async function getResourceApplication(id: string): Promise<ResourceApplication | undefined> {
  const record = recordIn(await httpGet('/client/resource/get', { id }))
  return record && resourceApplicationOf(record)
}

/** Holds `intentCompany`, `expectResourceDesc` and `expectDockingTime`, of which any may be empty. */
export const createResourceApplication = (application: Fields) => httpPost('/client/resource/create', application)

export const withdrawResource = (id: string) => httpPost('/client/resource/withdraw', new URLSearchParams({ id }))

/** How often the user may still apply, and how often in all. */
export async function getResourceStat(): Promise<{ remain: number; total: number }> {
  const { remain, total } = dataOf(await httpGet('/client/resource/stat'))
  return { remain: numberOf(remain), total: numberOf(total) }
}
