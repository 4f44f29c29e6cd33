import { Hono } from 'hono'
import { CERT_PAPERS, type CertPapers } from '@/api/enterpriseGuide'
import {
  admit,
  approvedTimeOf,
  companyNamed,
  companyOf,
  findCompanies,
  isMember,
  verifyStatusOf,
  type Company,
} from '../companies'
import { ok, refuse, type Env, type Family } from '../server'
import { perAccount, type Account } from '../world'
import { claimsOf } from './companyActions'
import { REJECT_REASON } from './identity'
import { applyToJoin, isPending } from './joinApplications'

const yes = (value: unknown): 0 | 1 => (value ? 0 : 1)
const PHONE = /^1[3-9]\d{9}$/
/** What every phone is sent. */
const CODE = '1234'
const UNKNOWN = refuse('企业不存在')
const MISSING = refuse('请补全认证材料')

/** The phones that an account has proved, each for one company. */
const provedBy = perAccount(() => new Set<string>())

const hasAll = (papers: object): papers is CertPapers => CERT_PAPERS.every(name => !!(papers as Partial<CertPapers>)[name])
const papersIn = (record: object): CertPapers =>
  Object.fromEntries(CERT_PAPERS.map(name => [name, (record as Partial<CertPapers>)[name] ?? ''])) as CertPapers

const factsOf = (company: Company) => ({ ...company, certification: undefined, verifyStatus: verifyStatusOf(company) })

function certify(account: Account, company: Company, papers: CertPapers, legalPersonMobile: string) {
  Object.assign(company, { isHere: true, certification: { ...papers, legalPersonMobile, sentAt: Date.now() } })
  admit(account, company, '管理员')
}

/** What is kept of the certifications of claimed companies, by their ids. */
const drafts = new Map<string, CertPapers>()

export default {
  signedIn: new Hono<Env>()
    .get('/client/enterprise/guide/create/search', c => {
      const { account } = c.var
      const found = findCompanies(c.req.query('keyword') ?? '').slice(0, 20)
      return c.json(
        ok(
          found.map(company => ({
            ...factsOf(company),
            existsInSystem: yes(company.isHere),
            joined: yes(isMember(account, company)),
            pendingJoinApply: isPending(account, company),
          })),
        ),
      )
    })
    .get('/client/enterprise/guide/create/detail', c => {
      const company = companyOf(c.req.query('enterpriseEsId'))
      return c.json(company ? ok(factsOf(company)) : UNKNOWN)
    })
    .post('/client/enterprise/guide/create/save', async c => {
      const { enterpriseEsId } = await c.req.json()
      return c.json(companyOf(enterpriseEsId) ? ok() : UNKNOWN)
    })
    .get('/client/enterprise/guide/join/search', c => {
      const { account } = c.var
      const found = findCompanies(c.req.query('keyword') ?? '').filter(({ isHere }) => isHere)
      return c.json(
        ok({
          list: found.map(company => ({
            ...factsOf(company),
            joined: isMember(account, company),
            pendingJoinApply: isPending(account, company),
          })),
        }),
      )
    })
    .post('/client/enterprise/guide/join/apply', async c => {
      const { enterpriseId, ...application } = await c.req.json()
      const company = companyOf(Number(enterpriseId))
      if (!company?.isHere) return c.json(UNKNOWN)
      if (isMember(c.var.account, company)) return c.json(refuse('您已加入该企业'))
      if (isPending(c.var.account, company)) return c.json(refuse('您已有审核中的加入申请'))
      if (!application.applyReason && !application.applicantName) return c.json(refuse('请填写申请理由'))
      applyToJoin(c.var.account, company, application)
      return c.json(ok())
    })
    .get('/client/enterprise/guide/cert/detail', c => {
      const company = companyOf(c.req.query('enterpriseEsId'))
      if (!company) return c.json(UNKNOWN)
      const { certification } = company
      if (!certification || !isMember(c.var.account, company)) return c.json(ok(null))
      const status = verifyStatusOf(company)
      return c.json(
        ok({
          ...papersIn(certification),
          enterpriseVerifyStatus: status,
          latestApplyVerifyStatus: status,
          enterpriseRejectReason: status === '已驳回' ? REJECT_REASON : '',
          enterpriseApprovedTime: approvedTimeOf(company),
          legalPersonMobile: certification.legalPersonMobile,
          mobileVerified: yes(certification.legalPersonMobile),
          agreementChecked: 0,
        }),
      )
    })
    .post('/client/enterprise/guide/cert/mobile/code/send', async c => {
      const { enterpriseEsId, phone } = await c.req.json()
      if (!companyOf(enterpriseEsId)) return c.json(UNKNOWN)
      return c.json(PHONE.test(phone) ? ok(null, { msg: '验证码已发送' }) : refuse('手机号格式不正确'))
    })
    .post('/client/enterprise/guide/cert/mobile/code/verify', async c => {
      const { enterpriseEsId, phone, code } = await c.req.json()
      if (code !== CODE) return c.json(refuse('验证码错误'))
      provedBy(c.var.account).add(`${enterpriseEsId} ${phone}`)
      return c.json(ok(null, { msg: '手机号验证成功' }))
    })
    .post('/client/enterprise/guide/cert/submit', async c => {
      const { enterpriseEsId, legalPersonMobile, mobileVerified, agreementChecked, ...papers } = await c.req.json()
      const company = companyOf(enterpriseEsId)
      if (!company) return c.json(UNKNOWN)
      if (verifyStatusOf(company) && verifyStatusOf(company) !== '已驳回') return c.json(refuse('该企业已提交认证'))
      if (!hasAll(papers) || agreementChecked !== 0) return c.json(MISSING)
      const isProved = provedBy(c.var.account).has(`${enterpriseEsId} ${legalPersonMobile}`)
      if (!isProved || mobileVerified !== 0) return c.json(refuse('请先验证法人手机号'))
      certify(c.var.account, company, papers, legalPersonMobile)
      return c.json(ok())
    })
    .use('/client/enterprise/guide/cert/draft/*', async (c, next) => {
      const id = c.req.method === 'GET' ? c.req.query('enterpriseEsId') : (await c.req.json()).enterpriseEsId
      if (!claimsOf(c.var.account).some(({ enterpriseEsId }) => enterpriseEsId === id)) return c.json(refuse('认领任务不存在'))
      await next()
    })
    .get('/client/enterprise/guide/cert/draft/detail', c => {
      const id = c.req.query('enterpriseEsId')!
      const claim = claimsOf(c.var.account).find(({ enterpriseEsId }) => enterpriseEsId === id)!
      const { legalPerson, registeredAddress, enterpriseName, unifiedSocialCreditCode } = companyOf(id) ?? {}
      return c.json(
        ok({
          ...papersIn(drafts.get(id) ?? {}),
          companyName: claim.companyName || enterpriseName,
          creditCode: claim.companyName ? claim.creditCode : unifiedSocialCreditCode,
          registeredAddress: registeredAddress ?? '四川省成都市高新区天府大道中段 666 号',
          legalRepresentative: legalPerson ?? '赵启明',
        }),
      )
    })
    .post('/client/enterprise/guide/cert/draft/save', async c => {
      const { enterpriseEsId, ...draft } = await c.req.json()
      drafts.set(enterpriseEsId, papersIn(draft))
      return c.json(ok())
    })
    .post('/client/enterprise/guide/cert/draft/submit', async c => {
      const { enterpriseEsId } = await c.req.json()
      const papers = drafts.get(enterpriseEsId) ?? {}
      if (!hasAll(papers)) return c.json(MISSING)
      const claim = claimsOf(c.var.account).find(known => known.enterpriseEsId === enterpriseEsId)!
      const company = companyOf(enterpriseEsId) ?? companyNamed(claim.companyName)
      if (verifyStatusOf(company)) return c.json(refuse('该企业已由他人提交认证'))
      certify(c.var.account, company, papers, c.var.account.phone)
      claim.taskStatus = 'CLAIMED'
      return c.json(ok())
    }),
} satisfies Family
