import { Hono } from 'hono'
import type { Fields } from '@/core/answer'
import { ok, refuse, type Env, type Family } from '../server'
import { demoAccount, perAccount, timeText, withAddresses } from '../world'

const jobsOf = perAccount(account =>
  account === demoAccount
    ? [
        { id: 1, jobName: '华东渠道经理', status: 'published', jobType: 'full_time', workCity: '杭州' },
        { id: 2, jobName: '展会执行实习生', status: 'draft', jobType: 'internship', workCity: '苏州' },
      ].map(job => ({ ...job, companyTeamName: account.company, createTime: timeText() }))
    : [],
)

const applicationsOf = perAccount(account =>
  account === demoAccount
    ? [
        {
          id: 1,
          createTime: timeText(),
          employmentStatus: 'open_to_good_roles',
          resume: {
            fileUrl: '/client/storage/fetch/产品手册.pdf',
            fileName: '林知夏 · 供应链与会展.pdf',
            fileType: 'pdf',
            fileSize: 286_720,
          },
        },
      ]
    : [],
)

const jobs = new Hono<Env>()
  .get('/', c => c.json(ok(jobsOf(c.var.account))))
  .delete('/:id', c => {
    const all = jobsOf(c.var.account)
    const place = all.findIndex(({ id }) => String(id) === c.req.param('id'))
    if (place < 0) return c.json(refuse('职位不存在'))
    all.splice(place, 1)
    return c.json(ok(null))
  })
  .post('/:id/:action{publish|pause}', c => {
    const job = jobsOf(c.var.account).find(({ id }) => String(id) === c.req.param('id'))
    if (!job) return c.json(refuse('职位不存在'))
    job.status = c.req.param('action') === 'publish' ? 'published' : 'paused'
    return c.json(ok(null))
  })

export default {
  signedIn: new Hono<Env>()
    .route('/client/candidate/jobs', jobs)
    .post('/client/candidate/matches/jobs/:id/execute', c => c.json(ok(null)))
    .get('/client/candidate/applications', c => c.json(withAddresses(ok(applicationsOf(c.var.account)))))
    .delete('/client/candidate/applications/batch', async c => {
      const gone = new Set(((await c.req.json<Fields>()).applicationIds as unknown[]).map(String))
      const kept = applicationsOf(c.var.account).filter(({ id }) => !gone.has(String(id)))
      applicationsOf(c.var.account).splice(0, Infinity, ...kept)
      return c.json(ok(null))
    })
    .post('/client/resume/remove', c => c.json(ok(null))),
} satisfies Family
