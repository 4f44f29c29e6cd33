import { dataOf, textFields } from '@/core/answer'
import { localTime } from '@/core/dates'
import { httpGet, httpPost } from '@/core/request'

const APPLY = '/client/enterprise/join/apply'

const FIELDS = [
  'id',
  'enterpriseName',
  'applicantName',
  'applicantPosition',
  'applyReason',
  'applyStatus',
  'rejectReason',
  'auditTime',
  'createTime',
] as const

/** Somebody's wish to belong to a company; every text may be empty. */
export type EnterpriseJoinApply = Record<(typeof FIELDS)[number], string>

/** How the server says that nobody has decided yet. */
export const PENDING_JOIN_APPLY_STATUSES: readonly string[] = ['审核中', 'PENDING', 'AUDITING', 'WAIT_AUDIT']

// Silent: the page tells by itself what went wrong.

export async function getJoinApplyDetail(id: string): Promise<EnterpriseJoinApply> {
  const answer = await httpGet(`${APPLY}/detail`, { id }, { silent: true, accept: { zero: true } })
  const application = textFields(dataOf(answer), FIELDS)
  if (!application.id) throw { message: '暂无申请详情' }
  const { createTime, auditTime } = application
  return { ...application, createTime: localTime(createTime), auditTime: localTime(auditTime) }
}

export const approveJoinApply = (id: string) => httpPost(`${APPLY}/approve`, { id }, { silent: true, accept: { zero: true } })
export const rejectJoinApply = (id: string, rejectReason: string) =>
  httpPost(`${APPLY}/reject`, { id, rejectReason }, { silent: true, accept: { zero: true } })
