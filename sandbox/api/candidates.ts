/*
 * Lets an account post jobs, find matching people for them and open talks with those people. A job
 * goes from draft to published before matching can run, and a match is what a talk is opened from.
 * Jobs hold their matches, while talks are kept apart and point back by `jobId`. The `shown`
 * functions turn these records into what the client gets, leaving out the account objects inside
 * them.
 */
import { Hono } from 'hono'
import { textOf, type Fields } from '@/core/answer'
import { personNamed } from '../people'
import { ok, refuse, type Call, type Env, type Family } from '../server'
import { type Account, isLikeDemo, perAccount, timeText, withAddresses } from '../world'

interface Match {
  id: number
  account: Account
  candidateCurrentPosition: string
  candidateWorkYears: number
  matchPercent: number
  matchReason: string
  matchRank: number
  createTime: string
  /**
   * Set once a talk has been opened from this match.
   */
  communicationId?: number
}

interface Job extends Fields {
  id: number
  status: string
  matches: Match[]
}

interface Talk {
  id: number
  jobId: number
  with: Account
  status: { code: string }
}

const FREE_JOBS = 3
/**
 * One counter for new jobs, matches and talks of all accounts, so their ids don't collide. The
 * first one given out is 501, clear of the demo jobs 1 and 2.
 */
let lastId = 500

const FOUND = [
  ['韩嘉树', '鼎和机电 · 采购经理', 10, 91, '管过华东的供应商，熟悉渠道客户的账期和返利。'],
  ['魏子淳', '子淳文化 · 策展人', 4, 78, '办过三届地方展会，和本地商协会往来密切。'],
  ['罗启铭', '启铭自动化 · 工程师', 6, 64, '懂设备，愿意转做技术型销售。'],
] as const

/**
 * Finds the same three people each time, but as new records with new ids, ranked in the order of
 * the list.
 */
const findPeople = (): Match[] =>
  FOUND.map(([name, candidateCurrentPosition, candidateWorkYears, matchPercent, matchReason], i) => ({
    id: ++lastId,
    account: personNamed(name).account,
    candidateCurrentPosition,
    candidateWorkYears,
    matchPercent,
    matchReason,
    matchRank: i + 1,
    createTime: timeText(),
  }))

/**
 * The demo account starts with a published job that already has matches and a draft without any.
 */
const jobsOf = perAccount<Job[]>(account =>
  isLikeDemo(account)
    ? [
        { id: 1, jobName: '华东渠道经理', status: 'published', jobType: 'full_time', workCity: '杭州', matches: findPeople() },
        { id: 2, jobName: '展会执行实习生', status: 'draft', jobType: 'internship', workCity: '苏州', matches: [] },
      ].map(job => ({ ...job, companyTeamName: account.company, jobDescription: '', createTime: timeText() }))
    : [],
)
const talksOf = perAccount<Talk[]>(() => [])

/**
 * The id from the path is text, so the job's number is turned into text to compare.
 */
const jobOf = (c: Call) => jobsOf(c.var.account).find(({ id }) => String(id) === c.req.param('id'))
/**
 * JSON leaves out undefined fields, so the matches don't appear in the answer.
 */
const shownJob = (job: Job) => ({ ...job, matches: undefined })
/**
 * Takes the account out and gives only its name and avatar, since the object also holds things
 * like the password.
 */
const shownMatch = ({ account, ...match }: Match) => ({
  ...match,
  candidateName: account.name,
  candidateAvatar: account.avatar,
})
/**
 * Chat users are known by their phones, so both ids and the conversation id are made from them.
 */
const shownTalk = (me: Account, { id, with: peer, status }: Talk) => ({
  id,
  conversationId: `C2C${peer.phone}`,
  peerImUserId: peer.phone,
  peerName: peer.name,
  peerAvatar: peer.avatar,
  currentImUserId: me.phone,
  status,
})

const jobs = new Hono<Env>()
  .get('/', c => c.json(ok(jobsOf(c.var.account).map(shownJob))))
  .post('/', async c => {
    const job = await c.req.json<Fields>()
    if (!textOf(job.jobName) || !textOf(job.companyTeamName)) return c.json(refuse('职位信息不完整'))
    const id = ++lastId
    // The fields after `...job` override what was sent, so each new job begins as a draft without
    // matches.
    jobsOf(c.var.account).unshift({ ...job, id, status: 'draft', matches: [], createTime: timeText() })
    return c.json(ok({ id }))
  })
  .use('/:id/*', async (c, next) => (jobOf(c) ? next() : c.json(refuse('职位不存在'))))
  .get('/:id', c => c.json(ok(shownJob(jobOf(c)!))))
  .post('/:id', async c => {
    // Only the sent fields change; the rest of the job stays. The check in `use` above also covers
    // the bare `/:id`, which is why the job can be taken as present here.
    Object.assign(jobOf(c)!, await c.req.json<Fields>())
    return c.json(ok())
  })
  .delete('/:id', c => {
    const all = jobsOf(c.var.account)
    all.splice(all.indexOf(jobOf(c)!), 1)
    return c.json(ok())
  })
  .post('/:id/publish', c => {
    // The job itself isn't counted, so publishing it again is no problem. With two others open it
    // goes through, with three it is refused.
    const open = jobsOf(c.var.account).filter(job => job.status === 'published' && job !== jobOf(c))
    if (open.length >= FREE_JOBS) return c.json(refuse(`免费账户最多同时发布 ${FREE_JOBS} 个岗位`))
    jobOf(c)!.status = 'published'
    return c.json(ok())
  })
  .post('/:id/pause', c => {
    jobOf(c)!.status = 'paused'
    return c.json(ok())
  })

const communications = new Hono<Env>()
  .get('/', c => {
    // Talks are listed for one job at a time; without a `jobId` in the query none match.
    const found = talksOf(c.var.account).filter(({ jobId }) => String(jobId) === c.req.query('jobId'))
    return c.json(withAddresses(ok({ list: found.map(talk => shownTalk(c.var.account, talk)) })))
  })
  .post('/', async c => {
    const { account } = c.var
    const wanted = textOf((await c.req.json<Fields>()).matchRecordId)
    // The request names only the match, so the job is found by looking through the matches of the
    // account's own jobs.
    const job = jobsOf(account).find(({ matches }) => matches.some(({ id }) => String(id) === wanted))
    const match = job?.matches.find(({ id }) => String(id) === wanted)
    if (!job || !match) return c.json(refuse('匹配记录不存在'))
    const talk = { id: ++lastId, jobId: job.id, with: match.account, status: { code: 'active' } }
    talksOf(account).unshift(talk)
    // Later match lists carry this id, which links the match to its talk.
    match.communicationId = talk.id
    return c.json(withAddresses(ok(shownTalk(account, talk))))
  })
  .get('/:id', c => {
    const talk = talksOf(c.var.account).find(({ id }) => String(id) === c.req.param('id'))
    return c.json(talk ? withAddresses(ok(shownTalk(c.var.account, talk))) : refuse('沟通不存在'))
  })
  .post('/:id/close', c => {
    const talk = talksOf(c.var.account).find(({ id }) => String(id) === c.req.param('id'))
    if (!talk) return c.json(refuse('沟通不存在'))
    // A closed talk stays in the list and can still be read.
    talk.status = { code: 'closed' }
    return c.json(ok())
  })

export default {
  signedIn: new Hono<Env>()
    .route('/client/candidate/jobs', jobs)
    .route('/client/candidate/communications', communications)
    .get('/client/candidate/matches/jobs/:id/latest', c => c.json(withAddresses(ok(jobOf(c)?.matches.map(shownMatch) ?? []))))
    .post('/client/candidate/matches/jobs/:id/execute', c => {
      const job = jobOf(c)
      // An unknown job has no status and gets the same refusal.
      if (job?.status !== 'published') return c.json(refuse('岗位发布后才能执行匹配'))
      // The old matches are replaced, so their ids can no longer open a talk. Talks already opened
      // remain, as they hold the person themselves.
      job.matches = findPeople()
      return c.json(ok())
    }),
} satisfies Family
