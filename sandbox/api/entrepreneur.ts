/*
 * Takes applications for entrepreneur membership and lets approved members grant to companies.
 * Each account has at most one application; its verdict is not stored but worked out from the time
 * of sending whenever it is read, and granting depends on that same calculation. Company ids are
 * positions in the shared company list, so search and grant have to use the same list in the same
 * order.
 */
import { Hono } from 'hono'
import { companies } from './enterprises'
import { REJECT_REASON } from './identity'
import { ok, refuse, type Env, type Family } from '../server'
import { demoAccount, perAccount } from '../world'

interface Application {
  applyId: number
  organizationName: string
  identityName: string
  fileList: { fileType: string; fileUrl: string }[]
  sentAt: number
}

/**
 * The application sits in a holder object, so that a submission can fill or replace it while the
 * holder stays the same.
 */
const applicationOf = perAccount((): { current?: Application } => ({}))

/** How long somebody looks at the papers. */
const REVIEW_MS = 20_000

/** A company with “驳回” in its name is turned down. */
function detailOf({ sentAt, ...application }: Application) {
  // Strictly greater: read 20,000 ms after sending, the application is still under review; at
  // 20,001 ms it is decided.
  const isReviewed = Date.now() - sentAt > REVIEW_MS
  // Needs isReviewed as well, so that a name that will be turned down also shows as under review
  // first.
  const isRejected = isReviewed && application.organizationName.includes('驳回')
  return {
    ...application,
    packageName: '企业家',
    hasActiveMember: isReviewed && !isRejected,
    verifyStatus: isRejected ? '已驳回' : isReviewed ? '已通过' : '审核中',
    rejectReason: isRejected ? REJECT_REASON : '',
    canEdit: isRejected,
  }
}

export default {
  signedIn: new Hono<Env>()
    .get('/client/entrepreneur/member/prefill', c => {
      if (c.var.account !== demoAccount) return c.json(ok(null))
      const fileList = [{ fileType: 'job_proof', fileUrl: '/client/storage/fetch/产品手册.pdf' }]
      return c.json(
        ok({ organizationName: '北程科技（杭州）有限公司', identityName: '联合创始人', verifyStatus: '已认证', fileList }),
      )
    })
    .get('/client/entrepreneur/member/apply/detail', c => {
      const { current } = applicationOf(c.var.account)
      return c.json(ok(current ? detailOf(current) : null))
    })
    .post('/client/entrepreneur/member/apply/submit', async c => {
      const { applyId, organizationName, identityName, files } = await c.req.json()
      const state = applicationOf(c.var.account)
      // The request has to name the application it replaces, or none if there is none. For account
      // 7 a resubmission must send the string "7"; the number 7 would fail the strict comparison.
      if ((applyId ?? undefined) !== (state.current && String(state.current.applyId)))
        return c.json(refuse('申请已更新，请刷新后重试'))
      if (!organizationName || !identityName || !Array.isArray(files) || !files.length) return c.json(refuse('请补全认证材料'))
      // The id is the account's own and so stays the same on resubmission, while the new sentAt
      // restarts the review.
      state.current = { applyId: c.var.account.id, organizationName, identityName, fileList: files, sentAt: Date.now() }
      return c.json(ok())
    })
    .get('/client/entrepreneur/member/grant/search', c => {
      // The ids below count from 1 in the full list, not among the hits: the third company gets 3
      // even if it is the only match.
      const found = companies.filter(name => name.includes(c.req.query('keyword') ?? ''))
      const facts = { region: '浙江', industry: '制造业', verifyStatus: '已认证' }
      return c.json(
        ok(
          found.map(name => ({
            enterpriseId: 1 + companies.indexOf(name),
            enterpriseEsId: `es-${name}`,
            enterpriseName: name,
            ...facts,
          })),
        ),
      )
    })
    .post('/client/entrepreneur/member/grant/submit', async c => {
      const { current } = applicationOf(c.var.account)
      const { enterpriseId } = await c.req.json()
      if (!current || !detailOf(current).hasActiveMember) return c.json(refuse('开通企业家会员后才能赠送'))
      // Takes the 1 off again: id 3 reads index 2. An id of 0, one past the end or one that is no
      // number finds nothing and is refused.
      return c.json(companies[Number(enterpriseId) - 1] ? ok() : refuse('企业不存在'))
    }),
} satisfies Family
