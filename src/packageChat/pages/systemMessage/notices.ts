import type { SystemNotice } from '@/api/im'
import { textOf } from '@/core/answer'
import { pageUrl } from '@/platform/pages'

const BUSINESS_TYPES: Readonly<Record<number, string>> = {
  1: '深度思考',
  2: '任务管理',
  3: '发布事业',
  4: '决策分析',
  5: '可信决策',
}

export const businessLabel = ({ businessType }: SystemNotice): string => BUSINESS_TYPES[businessType] ?? '系统通知'

interface NoticePage {
  path: string
  /** What the page is told, and under which names the notice may bring it. */
  query?: string
  from?: readonly string[]
}

const PAGES: Readonly<Record<string, NoticePage>> = {
  GENERATE_EXECUTE_RECORD_DETAIL: {
    path: '/packageQuorvaneai/pages/executeRecordDetail/executeRecordDetail',
    query: 'taskId',
    from: ['taskId', 'id'],
  },
  GENERATE_CREDIT_REPORT_DETAIL: {
    path: '/packageCredit/pages/creditDetail/creditDetail',
    query: 'companyId',
    from: ['companyId', 'esId', 'id'],
  },
  APPLY_PERSON_IDENTITY_AUTH: { path: '/packageSettings/my/Identity/Identity' },
  APPLY_ENTERPRISE_CERT_DETAIL: { path: '/packageSettings/pages/certDetail/certDetail' },
  ENTERPRISE_JOIN_APPLY_AUDIT_DETAIL: {
    path: '/packageSettings/pages/joinEnterpriseReview/joinEnterpriseReview',
    query: 'id',
    from: ['joinApplyId', 'id'],
  },
}

/** The address of the page that a notice leads to; undefined where this app has none. */
export function noticeUrl({ pageCode, pageParams }: SystemNotice): string | undefined {
  if (!Object.hasOwn(PAGES, pageCode)) return undefined
  const { path, query = '', from = [] } = PAGES[pageCode]!
  const value = textOf(...from.map(name => pageParams[name]))
  return pageUrl(path, value ? { [query]: value } : {})
}
