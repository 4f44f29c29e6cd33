import { showToast } from '@/platform/feedback'
import { openPage, pageUrl } from '@/platform/pages'

/** How long a plan reaches, by the server's number less one. */
export const PLAN_PERIOD_TYPES = [
  { tab: '日', badge: '日计划' },
  { tab: '周', badge: '周计划' },
  { tab: '月', badge: '月计划' },
  { tab: '季', badge: '季计划' },
  { tab: '年度周期', badge: '年计划' },
  { tab: '战略', badge: '战略计划' },
] as const

export const DRAFT = -1
export const UNDER_WAY = 0
export const OVERDUE = 1

/** How a plan stands, by the server's number, in the order of the list. */
const WORK_ITEM_STATUS = [
  { status: DRAFT, label: '备用', tone: 'quiet' },
  { status: UNDER_WAY, label: '进行中', tone: 'brand' },
  { status: OVERDUE, label: '逾期', tone: 'danger' },
  { status: 3, label: '逾期完成', tone: 'quiet' },
  { status: 4, label: '正常完成', tone: 'quiet' },
] as const

const UNKNOWN = { label: '—', tone: 'quiet', order: WORK_ITEM_STATUS.length } as const

export function workItemStatus(status: number) {
  const order = WORK_ITEM_STATUS.findIndex(known => known.status === status)
  return order < 0 ? UNKNOWN : { ...WORK_ITEM_STATUS[order]!, order }
}

/** Shows a plan that is under way, among all that the user has published. */
export function openTasksOf(itemId: string): void {
  if (!openPage(pageUrl('/packageCore/pages/taskBoard/taskBoard', { published: 1, itemId }))) showToast('跳转失败')
}
