import { accepted, dataOf, textFields } from '@/core/answer'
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
  const answer = accepted(await httpGet(`${APPLY}/detail`, { id }, undefined, true), { zero: true })
  const application = textFields(dataOf(answer), FIELDS)
  if (!application.id) throw { message: '暂无申请详情' }
  return application
}

export const approveJoinApply = async (id: string) =>
  accepted(await httpPost(`${APPLY}/approve`, { id }, undefined, true), { zero: true })
export const rejectJoinApply = async (id: string, rejectReason: string) =>
  accepted(await httpPost(`${APPLY}/reject`, { id, rejectReason }, undefined, true), { zero: true })
