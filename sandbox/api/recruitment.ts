/*
 * Runs a small job board for signed-in accounts: listing, reading and editing jobs and resumes,
 * choosing a role and handing in proofs. The handlers change the shared `jobs` and `resumes`
 * arrays in place, so the next list shows each change. Role, token and real-name flag are kept per
 * account in `entryOf`, while company proofs live with the identity module and decide who may post
 * a job.
 */
import { randomUUID } from 'node:crypto'
import { Hono } from 'hono'
import { rowsOf, textOf, type Fields } from '@/core/answer'
import { industries, positions } from '../recruitment/catalogue'
import { jobs, newRecord, resumes, shown, type HireRecord } from '../recruitment/seed'
import { ok, pageOf, refuse, type Call, type Env, type Family } from '../server'
import { demoAccount, perAccount, withAddresses, type Account } from '../world'
import { identityItemsOf, item, itemsOf } from './identity'

/** What the account is to the recruiting service: -1 undecided, 0 looks for work, 1 hires. */
const entryOf = perAccount(account => ({
  role: resumes.some(({ owner }) => owner === account) ? 0 : jobs.some(({ owner }) => owner === account) ? 1 : -1,
  token: randomUUID(),
  realNameVerified: account === demoAccount,
}))

/** Whether the account hires or looks for work, as sign-in answers tell it. */
export const recruitRoleOf = (account: Account) => {
  // The token is made together with the entry, but it is held back as empty text while the role is
  // still -1.
  const { role, token } = entryOf(account)
  return { zhaopinrole: role, zhaopintoken: role < 0 ? '' : token }
}

/** What the account has proved to be, or is about to, and where. */
const provedBy = (account: Account, ...states: string[]) =>
  identityItemsOf(account).filter(({ verifyStatus }) => ['已认证', ...states].includes(verifyStatus))

/**
 * `total` counts all the records found, not just those on the page, so the client can tell whether
 * more pages follow.
 */
const list = (c: Call, found: HireRecord[], page: unknown, pageSize: unknown) =>
  c.json(withAddresses(ok({ list: pageOf(found, page, pageSize).map(shown), total: found.length })))

/** The records of any of the wanted natures and industries; an empty text asks for all. */
function filtered(records: HireRecord[], { natures, industryTagCodes }: Fields): HireRecord[] {
  // Both sides are comma-separated lists and one shared value is enough: wanted "a,b" lets values
  // "b,c" through. Values are compared exactly, without trimming.
  const holds = (wanted: unknown, values: unknown) =>
    !textOf(wanted) ||
    textOf(values)
      .split(',')
      .some(value => textOf(wanted).split(',').includes(value))
  return records.filter(record => holds(natures, record.jobNature) && holds(industryTagCodes, record.industryTagCode))
}

/**
 * The id in the path is text, so the record's id is made text before the two are compared.
 */
const one = (c: Call, records: HireRecord[], missing: string) => {
  const found = records.find(({ id }) => String(id) === c.req.param('id'))
  return c.json(found ? withAddresses(ok(shown(found))) : refuse(missing))
}

const job = new Hono<Env>()
  .post('/getJobList', async c => {
    const query = await c.req.json<Fields>()
    return list(c, filtered(jobs, query), query.current, query.pageSize)
  })
  .get('/getJobInfo/:id', c => one(c, jobs, '该岗位已下线'))
  .post('/:action{addJob|updateJobInfo}', async c => {
    // `id` is split off so that the later Object.assign cannot overwrite the id of the stored
    // record.
    const { id, ...fields } = await c.req.json<Fields>()
    const { account } = c.var
    // A company still under review is enough for posting. The search covers the account's own
    // proofs, so naming somebody else's company is refused.
    const company = provedBy(account, '审核中').find(({ id }) => String(id) === textOf(fields.companyId))
    if (!company) return c.json(refuse('请选择已认证的企业'))
    if (!textOf(fields.postName) || !textOf(fields.address)) return c.json(refuse('岗位信息不完整'))
    // The name from the proof comes after the spread and so wins over any companyName in the
    // request.
    const written = { ...fields, companyName: company.organizationName }
    if (c.req.param('action') === 'addJob') {
      // New jobs go to the front, which puts the latest first in every list.
      jobs.unshift(newRecord(account, written))
      return c.json(ok())
    }
    // Owner and id must both match, so another account's job gets the same answer as one that does
    // not exist.
    const own = jobs.find(record => record.owner === account && String(record.id) === textOf(id))
    if (!own) return c.json(refuse('岗位不存在'))
    Object.assign(own, written)
    return c.json(ok())
  })
  .delete('/deleteJob/:id', c => {
    // The array is shared with the seed module, so the job is cut out of it by position instead of
    // building a filtered copy.
    const place = jobs.findIndex(({ id, owner }) => owner === c.var.account && String(id) === c.req.param('id'))
    if (place < 0) return c.json(refuse('岗位不存在'))
    jobs.splice(place, 1)
    return c.json(ok())
  })

const resume = new Hono<Env>()
  .post('/getResumeList', async c => {
    // Resumes are paged by `pageNum`, whereas the job lists take `current`.
    const query = await c.req.json<Fields>()
    return list(c, filtered(resumes, query), query.pageNum, query.pageSize)
  })
  .get('/getResumeInfo/:id', c => one(c, resumes, '该简历已删除'))
  .get('/getUserResume', c => {
    // Having no resume yet is a normal state here, answered with null and not with a refusal.
    const own = resumes.find(({ owner }) => owner === c.var.account)
    return c.json(ok(own ? shown(own) : null))
  })
  .post('/updateResumeInfo', async c => {
    const { id, ...fields } = await c.req.json<Fields>()
    const own = resumes.find(({ owner }) => owner === c.var.account)
    // With a resume on file the sent id must be that resume's; with none, sending an id is
    // refused. The first save therefore comes without an id and creates the resume, and later
    // saves must name it.
    if (own ? String(own.id) !== textOf(id) : id) return c.json(refuse('简历不存在'))
    if (own) Object.assign(own, fields)
    else resumes.unshift(newRecord(c.var.account, fields))
    return c.json(ok())
  })

/**
 * Eighteen characters: seventeen digits, the first not 0, then a digit or X.
 */
const ID_NUMBER = /^[1-9]\d{16}[\dXx]$/

const user = new Hono<Env>()
  .post('/switchRole', async c => {
    const { id, role } = await c.req.json<Fields>()
    // This service knows a user by the account id plus 50000, so account 7 has to send 50007.
    if (Number(id) !== c.var.account.id + 50_000) return c.json(refuse('用户不存在'))
    // Whatever is not 'BOSS' counts as looking for work. After this call the role is 0 or 1, so
    // sign-in answers start to carry the token.
    entryOf(c.var.account).role = role === 'BOSS' ? 1 : 0
    return c.json(ok())
  })
  .get('/getRecruitEntryStatus', c => {
    const { realNameVerified } = entryOf(c.var.account)
    // No extra state is passed to `provedBy`, so a company under review does not count as verified
    // here, although it may already post jobs.
    return c.json(ok({ realNameVerified, enterpriseVerified: provedBy(c.var.account).length > 0 }))
  })
  .post('/submitRealNameAuth', async c => {
    const { realName, idNumber } = await c.req.json<Fields>()
    if (!textOf(realName) || !ID_NUMBER.test(textOf(idNumber))) return c.json(refuse('姓名或证件号码有误'))
    // Sets the recruiting service's own flag; the real-name record shown in the profile is kept
    // elsewhere and is not touched.
    entryOf(c.var.account).realNameVerified = true
    return c.json(ok())
  })
  .post('/submitEnterpriseAuth', async c => {
    const { organizationName, identityName, files } = await c.req.json<Fields>()
    const papers = rowsOf(files)
    // The length needs its own check because `every` is true for an empty list.
    if (!textOf(organizationName) || !textOf(identityName) || !papers.length || !papers.every(({ url, size }) => url && size))
      return c.json(refuse('材料不完整'))
    // The proof goes in as under review, the state that posting a job accepts and the entry status
    // does not count.
    const proof = item(textOf(identityName), textOf(organizationName), '审核中')
    itemsOf(c.var.account).push({ ...proof, sentAt: Date.now() })
    return c.json(ok())
  })

export default {
  signedIn: new Hono<Env>()
    .route('/client/zhaopin/job', job)
    .route('/client/zhaopin/resume', resume)
    .route('/client/zhaopin/user', user)
    .post('/client/zhaopin/company/getCompanyJob', async c => {
      const { current, pageSize } = await c.req.json<Fields>()
      return list(
        c,
        jobs.filter(({ owner }) => owner === c.var.account),
        current,
        pageSize,
      )
    })
    .post('/client/zhaopin/industry/getIndustryList', c => c.json(ok({ list: industries })))
    .post('/client/zhaopin/position/getPositionListKeyWord', async c => {
      // Both sides are lowered so that case does not matter. An empty keyword is contained in
      // every name and so returns all positions.
      const keyword = textOf((await c.req.json<Fields>()).keyWord).toLowerCase()
      return c.json(ok({ list: positions.filter(({ pnameall }) => pnameall.toLowerCase().includes(keyword)) }))
    }),
} satisfies Family
