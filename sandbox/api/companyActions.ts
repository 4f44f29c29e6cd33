/*
 * Handles an account's tasks to claim a company, and the links through which somebody else is
 * asked to do so or help. `claimsOf` holds the tasks of each account, the popup routes list them
 * and move them on through `STEPS`, and `linkTo` files a claim in `shares` under a new token.
 * Opening such a link reads the entry, and binding it puts a copy among the tasks of the account
 * that received it.
 */
import { randomUUID } from 'node:crypto'
import { Hono } from 'hono'
import type { ClaimTask } from '@/api/companyActions'
import { companyOf } from '../companies'
import { ok, refuse, type Env, type Family } from '../server'
import { DAY, HOUR, perAccount, site, timeText } from '../world'

interface Claim extends ClaimTask {
  /** When the user wants to be asked again. */
  askAt?: number
}

/**
 * Derived values come first and `more` last, so a caller can replace any of them. Id 61_003 gives
 * the task id "61003" and the company id "es-61003".
 */
const claim = (id: number, companyName: string, more: Partial<Claim> = {}): Claim => ({
  claimTaskId: String(id),
  companyName,
  creditCode: `91510100MA6C${id}X`,
  enterpriseEsId: `es-${id}`,
  taskStatus: 'PENDING',
  taskSource: 'PHONE_MATCH',
  latestShareMode: '',
  latestApplyVerifyStatus: '',
  latestApplyRejectReason: '',
  expireAt: 0,
  ...more,
})

/**
 * Starts above the fixed ids in `CLAIMS`, so tasks made later never share an id with those.
 */
let nextId = 62_000

/** Whose phone numbers stand in the register, or who was asked to help with a claim, by the last five digits. */
const CLAIMS: Record<string, () => Claim[]> = {
  10003: () => [
    claim(61_003, '成都启明智能装备有限公司', { expireAt: Date.now() + 20 * HOUR }),
    claim(61_004, '成都启明自动化工程有限公司', {
      latestApplyVerifyStatus: '已驳回',
      latestApplyRejectReason: '营业执照照片不清晰，请重新上传',
    }),
  ],
  10007: () => [
    claim(61_007, '深圳前海文轩股权投资基金管理有限公司', { taskSource: 'SHARE_ENTER', latestShareMode: 'DELEGATE' }),
  ],
}

/**
 * Entries in `CLAIMS` are functions, so each call makes new objects and a step taken by one
 * account can't alter the task of another. A phone number with no entry starts with an empty list.
 */
export const claimsOf = perAccount((account): Claim[] => CLAIMS[account.phone.slice(-5)]?.() ?? [])

/**
 * Each step changes the claim in place and returns the data for the answer, null where there is
 * none. The popup list shows a claim only while it is PENDING and its `askAt` has passed.
 */
const STEPS: Record<string, (claim: Claim) => object | null> = {
  'start-self': claim => {
    claim.taskStatus = 'CLAIMING'
    return null
  },
  // The claim stays PENDING and comes back into the popup list after one day.
  defer: claim => {
    claim.askAt = Date.now() + DAY
    return null
  },
  reject: claim => {
    // No time is later than Infinity, so the popup never lists this claim again.
    claim.askAt = Infinity
    return null
  },
  'share-delegate': claim => {
    // Delegating hands the matter over, so the popup stops asking. Asking for assistance leaves
    // `askAt` alone, and the sharer is still prompted.
    claim.askAt = Infinity
    return linkTo(claim, 'DELEGATE')
  },
  'share-assist': claim => linkTo(claim, 'ASSIST'),
}

/** What was shared, by the tokens in the links. */
const shares = new Map<string, { claim: Claim; mode: string; expireTime: number }>()

function linkTo(claim: Claim, mode: 'DELEGATE' | 'ASSIST') {
  // Every call makes a new token with a day of its own; links made earlier keep their entries.
  const token = randomUUID()
  shares.set(token, { claim, mode, expireTime: Date.now() + DAY })
  return { shareUrl: `${site.origin}/#/packageSettings/pages/inviteCertify/inviteCertify?enterpriseShareToken=${token}` }
}

const GONE = refuse('邀请链接已失效')

export default {
  open: new Hono().get('/client/enterprise/claim/share/info', c => {
    // An unknown or absent token falls back to an empty object, which leaves `claim` undefined.
    const { claim, expireTime } = shares.get(c.req.query('token') ?? '') ?? {}
    if (!claim) return c.json(GONE)
    const { enterpriseEsId, companyName: enterpriseName, creditCode: unifiedSocialCreditCode } = claim
    return c.json(ok({ enterpriseEsId, enterpriseName, unifiedSocialCreditCode, expireTime: timeText(expireTime) }))
  }),
  signedIn: new Hono<Env>()
    .get('/client/enterprise/claim/popup/list', c =>
      c.json(ok(claimsOf(c.var.account).filter(({ askAt = 0, taskStatus }) => askAt < Date.now() && taskStatus === 'PENDING'))),
    )
    .post('/client/enterprise/claim/popup/:step', async c => {
      const { claimTaskId } = await c.req.json()
      // The search covers the account's own tasks only, so the id of somebody else's task is
      // answered like an unknown one.
      const own = claimsOf(c.var.account).find(known => known.claimTaskId === String(claimTaskId))
      const step = STEPS[c.req.param('step')]
      return c.json(own && step ? ok(step(own)) : refuse('认领任务不存在'))
    })
    .post('/client/enterprise/claim/share/bind', async c => {
      const share = shares.get((await c.req.json()).token)
      if (!share || share.expireTime < Date.now()) return c.json(GONE)
      const claims = claimsOf(c.var.account)
      const { claimTaskId } = share.claim
      // Opening the same link twice adds nothing. The spread makes a copy, so status and `askAt`
      // of the recipient change independently of the sharer's, while the shared task id is what
      // reveals a repeat.
      if (!claims.some(known => known.claimTaskId === claimTaskId))
        claims.unshift({
          ...share.claim,
          askAt: 0,
          taskStatus: 'PENDING',
          taskSource: 'SHARE_ENTER',
          latestShareMode: share.mode,
          expireAt: share.expireTime,
        })
      return c.json(ok())
    })
    .post('/client/enterprise/claim/:way', async c => {
      const { enterpriseEsId } = await c.req.json()
      if (!enterpriseEsId) return c.json(refuse('缺少企业ID'))
      const claims = claimsOf(c.var.account)
      const { enterpriseName = '', unifiedSocialCreditCode: creditCode = '' } = companyOf(enterpriseEsId) ?? {}
      // The claim starts as CLAIMING, which keeps it out of the popup list.
      const own = claim(nextId++, enterpriseName, { enterpriseEsId, creditCode, taskStatus: 'CLAIMING' })
      claims.push(own)
      // One value of `way` answers with a link for somebody else; every other value answers with
      // the task id, for going on oneself.
      return c.json(ok(c.req.param('way') === 'share-by-enterprise' ? linkTo(own, 'DELEGATE') : { claimTaskId: own.claimTaskId }))
    })
    .post('/client/enterprise/interaction/:kind/submit', async c => {
      const { enterpriseEsId } = await c.req.json()
      return c.json(enterpriseEsId ? ok() : refuse('缺少企业ID'))
    }),
} satisfies Family
