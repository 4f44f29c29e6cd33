/*
 * Keeps each account's job applications and resume settings in memory. An application must pass
 * `problemOf` before it is added or changed, and the lists are altered in place, so that the next
 * request for the account finds the result. The two lists of choices are the same for everyone.
 */
import { Hono } from 'hono'
import { textOf, type Fields } from '@/core/answer'
import { ok, refuse, type Env, type Family } from '../server'
import { isLikeDemo, perAccount, timeText } from '../world'

interface Application extends Fields {
  id: number
}

/**
 * A demo account starts with one application, any other with none.
 */
const applicationsOf = perAccount<Application[]>(account =>
  isLikeDemo(account)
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
const settingsOf = perAccount<Fields>(() => ({}))

/**
 * Written as rows for easy reading and turned into objects once, when the module loads.
 */
const STATUSES = [
  ['OPEN_TO_WORK', '离职-积极找工作', '可以立即到岗'],
  ['ACTIVELY_EXPLORING', '在职-主动看机会', '一个月内可以到岗'],
  ['OPEN_TO_GOOD_ROLES', '在职-考虑好机会', '遇到合适的再谈'],
  ['NOT_LOOKING', '在职-暂不考虑换工作', '只想了解行情'],
  ['FREELANCE_OR_FOUNDER', '自由职业/创业中', '寻找项目或合伙人'],
  ['STUDENT_OR_NEW_GRAD', '学生/应届毕业生', '寻找实习或第一份工作'],
].map(([key, name, subtitle]) => ({ key, name, subtitle }))

const PREFERENCES = [
  ['job', '职位机会', '全职、兼职和实习'],
  ['partner', '合伙人', '一起创业的人'],
  ['project', '项目合作', '顾问和短期项目'],
].map(([key, name, description]) => ({ key, name, description }))

/**
 * Gives the message for the first thing missing, the resume before the status, or an empty string
 * when nothing is.
 */
const problemOf = ({ resume, employmentStatus }: Fields) =>
  !textOf((resume as Fields | undefined)?.fileUrl) ? '请先上传简历' : !employmentStatus ? '请选择在职状态' : ''

const applications = new Hono<Env>()
  .get('/', c => c.json(ok(applicationsOf(c.var.account))))
  .post('/', async c => {
    const sent = await c.req.json<Fields>()
    if (problemOf(sent)) return c.json(refuse(problemOf(sent)))
    const all = applicationsOf(c.var.account)
    // One above the highest id in use; the 0 makes the first id 1 when the list is empty.
    const id = Math.max(0, ...all.map(one => one.id)) + 1
    // `id` and `createTime` come after the sent fields and so win over any sent under those names.
    // New applications go to the front.
    all.unshift({ ...sent, id, createTime: timeText() })
    return c.json(ok({ id }))
  })
  .delete('/batch', async c => {
    // Ids are compared as strings, so 3 and "3" mean the same. Unknown ids are passed over and the
    // answer is still a success.
    const gone = new Set(((await c.req.json<Fields>()).applicationIds as unknown[]).map(String))
    const kept = applicationsOf(c.var.account).filter(({ id }) => !gone.has(String(id)))
    // Replaces the contents rather than the array, which is the one kept for the account.
    applicationsOf(c.var.account).splice(0, Infinity, ...kept)
    return c.json(ok())
  })
  .put('/:id', async c => {
    const sent = await c.req.json<Fields>()
    const own = applicationsOf(c.var.account).find(({ id }) => String(id) === c.req.param('id'))
    if (!own) return c.json(refuse('简历不存在'))
    if (problemOf(sent)) return c.json(refuse(problemOf(sent)))
    // Fields that weren't sent keep their values, while the time moves to that of the change.
    Object.assign(own, sent, { createTime: timeText() })
    return c.json(ok())
  })

export default {
  signedIn: new Hono<Env>()
    .route('/client/candidate/applications', applications)
    .get('/client/resume/getresumepreference', c => c.json(ok(PREFERENCES)))
    .get('/client/resume/getjobstatus', c => c.json(ok(STATUSES)))
    .post('/client/resume/save', async c => {
      // Settings are merged, so saving one field leaves the others as they were.
      Object.assign(settingsOf(c.var.account), await c.req.json<Fields>())
      return c.json(ok())
    })
    .post('/client/resume/remove', c => {
      // `Object.keys` makes its list before the loop starts, so deleting on the way skips none.
      for (const name of Object.keys(settingsOf(c.var.account))) delete settingsOf(c.var.account)[name]
      return c.json(ok())
    }),
} satisfies Family
