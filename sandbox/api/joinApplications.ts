/*
 * Holds the applications of people who want to join a company, and lets that company's
 * administrators read and decide them. applyToJoin records an application and notifies the
 * administrators with its id, which the detail and decision routes then take. An application
 * starts as 审核中 and is decided once; approval also admits the applicant to the company.
 */
import { Hono } from 'hono'
import type { JoinApplication } from '@/api/enterpriseGuide'
import { admins, admit, companyNamed, isAdmin, type Company } from '../companies'
import { personNamed } from '../people'
import { ok, refuse, type Env, type Family } from '../server'
import { timeText, type Account } from '../world'
import { notify } from './messageCentre'

/**
 * Company and applicant are references to the shared objects, which is why isPending can compare
 * them with ===.
 */
interface Application extends JoinApplication {
  id: number
  company: Company
  applicant: Account
  applyStatus: '审核中' | '已通过' | '已拒绝'
  createTime: string
  auditTime?: string
  rejectReason?: string
}

const applications: Application[] = []

export const isPending = (account: Account, company: Company): boolean =>
  applications.some(one => one.applicant === account && one.company === company && one.applyStatus === '审核中')

/**
 * The spread comes first so that the fields set here win over the application's. Ids are 57 plus
 * the array's length, so the first is 57 and the next 58; they stay unique because entries are
 * never removed.
 */
function enter(applicant: Account, company: Company, application: JoinApplication): Application {
  const entry: Application = {
    ...application,
    id: 57 + applications.length,
    company,
    applicant,
    applyStatus: '审核中',
    createTime: timeText(),
  }
  applications.push(entry)
  return entry
}

export function applyToJoin(applicant: Account, company: Company, application: JoinApplication): void {
  const { id } = enter(applicant, company, application)
  // Every administrator gets a notice of their own with the same joinApplyId, so whoever decides
  // first settles it for the others.
  for (const admin of admins(company)) {
    notify(admin, {
      businessType: 0,
      content: `${application.applicantName || applicant.name}申请加入您的企业，请尽快审核。`,
      buttonText: '去审核',
      pageCode: 'ENTERPRISE_JOIN_APPLY_AUDIT_DETAIL',
      pageParams: JSON.stringify({ joinApplyId: id }),
    })
  }
}

// Entered while the module loads, before a request can add another, so it gets id 57, the
// joinApplyId that a notice in messageCentre.ts carries.
enter(personNamed('陈屿').account, companyNamed('北程科技（杭州）有限公司'), {
  applicantName: '陈屿',
  applicantPosition: '产品经理',
  applyReason: '我负责供应链数据产品，上周刚入职，需要用企业身份发布合作信息。',
})

/**
 * Ids are compared as text because they come from a query string or from JSON. An unknown id and a
 * company that the account doesn't administer give the same undefined, so the answer doesn't tell
 * them apart.
 */
const find = (account: Account, id: unknown): Application | undefined =>
  applications.find(one => String(one.id) === String(id) && isAdmin(account, one.company))

export default {
  signedIn: new Hono<Env>()
    .get('/client/enterprise/join/apply/detail', c => {
      const found = find(c.var.account, c.req.query('id'))
      if (!found) return c.json(refuse('申请不存在或您没有审核权限'))
      // Company and applicant are taken out so that the answer carries a few chosen fields of each
      // instead of the whole objects.
      const { company, applicant, ...application } = found
      const { enterpriseId, enterpriseEsId, enterpriseName } = company
      const { id: clientAccountId, name } = applicant
      return c.json(ok({ applicantName: name, ...application, enterpriseId, enterpriseEsId, enterpriseName, clientAccountId }))
    })
    .post('/client/enterprise/join/apply/:decision{approve|reject}', async c => {
      const { id, rejectReason } = await c.req.json()
      const found = find(c.var.account, id)
      if (!found) return c.json(refuse('申请不存在或您没有审核权限'))
      // A decision is final: this keeps a second administrator from overturning it and admit from
      // running twice for one application.
      if (found.applyStatus !== '审核中') return c.json(refuse('该申请已处理'))
      const isApproved = c.req.param('decision') === 'approve'
      if (!isApproved && !rejectReason) return c.json(refuse('请填写拒绝原因'))
      Object.assign(found, { applyStatus: isApproved ? '已通过' : '已拒绝', auditTime: timeText(), rejectReason })
      if (isApproved) admit(found.applicant, found.company, '员工')
      return c.json(ok())
    }),
} satisfies Family
