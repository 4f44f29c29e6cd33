import type { SystemNotice } from '@/api/im'
import { textOf } from '@/core/answer'
import { minuteText } from '@/core/dates'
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
  /** Under which name it is told when the notice came. */
  time?: string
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
    time: 'reportedAt',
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
export function noticeUrl({ pageCode, pageParams, sendTime }: SystemNotice): string | undefined {
  if (!Object.hasOwn(PAGES, pageCode)) return undefined
  const { path, query = '', from = [], time } = PAGES[pageCode]!
  const value = textOf(...from.map(name => pageParams[name]))
  return pageUrl(path, { ...(value && { [query]: value }), ...(time && { [time]: minuteText(sendTime) || undefined }) })
}
