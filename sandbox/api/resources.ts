/*
 * Handles requests to be put in touch with companies or resources, from filing to withdrawal. All
 * the calls work on one array per account, with the newest request first. The chances left are not
 * stored but counted from that array, so a withdrawal gives its chance back without further
 * bookkeeping. A new request starts as pending, and the only change of status made here is from
 * pending to cancelled.
 */
import { Hono } from 'hono'
import { RESOURCE_STATUS } from '@/api/resources'
import { fieldsOf, textOf, type Fields } from '@/core/answer'
import { ok, pageOf, refuse, type Env, type Family } from '../server'
import { DAY, demoAccount, perAccount, timeText } from '../world'

const { pending, processing, completed } = RESOURCE_STATUS

/** What somebody has asked to be put in touch with; each takes one of the year's chances, unless it is withdrawn. */
const applicationsOf = perAccount((account): Fields[] => {
  // Other accounts get an empty array of their own, which `create` then fills.
  if (account !== demoAccount) return []
  // Sample times count back from the moment the array is made, so the demo account's requests look
  // equally recent whenever the program runs.
  const daysAgo = (days: number) => timeText(Date.now() - days * DAY)
  const visited = { time: daysAgo(40), remark: '双方已在杭州面谈，后续自行联系' }
  return [
    {
      id: 902,
      orderNo: 'ZY20261220002',
      status: processing.code,
      intentCompany: '江苏恒铝型材股份有限公司',
      expectResourceDesc: '航空级铝型材的长期供应',
      expectDockingTime: '2027-01-20',
      submitTime: daysAgo(12),
      steps: [
        { time: daysAgo(12), remark: '已电话确认需求' },
        { time: daysAgo(11) },
        { time: daysAgo(10) },
        { time: daysAgo(8), remark: '正在整理对接材料' },
      ],
    },
    {
      id: 901,
      orderNo: 'ZY20261108001',
      status: completed.code,
      expectResourceDesc: '有跨境电商经验的运营合伙人',
      submitTime: daysAgo(54),
      steps: [{ time: daysAgo(54) }, {}, { time: daysAgo(52) }, { time: daysAgo(50) }, visited, { time: daysAgo(38) }],
    },
  ]
})

const CHANCES = 6
const isWithdrawn = ({ status }: Fields) => status === RESOURCE_STATUS.cancelled.code
/**
 * Starts at the highest sample id, so the first new request becomes 903. The counter is shared by
 * all accounts, so new ids do not repeat between them.
 */
let lastId = 902

export default {
  signedIn: new Hono<Env>()
    .get('/client/resource/stat', c => {
      // The demo account starts with two requests, neither withdrawn, and so has 6 - 2 = 4 chances
      // left.
      const used = applicationsOf(c.var.account).filter(one => !isWithdrawn(one)).length
      return c.json(ok({ total: CHANCES, remain: CHANCES - used }))
    })
    .get('/client/resource/list', c => {
      const { page, limit } = c.req.query()
      return c.json(ok({ list: pageOf(applicationsOf(c.var.account), page, limit) }))
    })
    .get('/client/resource/get', c => {
      // Only the account's own requests are searched, so the id of somebody else's is answered as
      // not existing.
      const found = applicationsOf(c.var.account).find(({ id }) => String(id) === c.req.query('id'))
      return c.json(found ? ok(found) : refuse('申请不存在'))
    })
    .post('/client/resource/create', async c => {
      const { intentCompany, expectResourceDesc, expectDockingTime } = fieldsOf(await c.req.json())
      const applications = applicationsOf(c.var.account)
      if (!textOf(intentCompany, expectResourceDesc)) return c.json(refuse('请填写意向企业或资源'))
      // Withdrawn requests do not count: with six others on file a seventh is refused until one of
      // them is withdrawn.
      if (applications.filter(one => !isWithdrawn(one)).length >= CHANCES) return c.json(refuse('本年度权益次数已用完'))
      // The number is taken after the checks, so a refused request uses none up.
      const id = ++lastId
      // The first ten characters of the time are the date: 2026-12-20 with id 903 gives
      // ZY20261220903.
      const orderNo = `ZY${timeText().slice(0, 10).replaceAll('-', '')}${id}`
      const wish = { intentCompany, expectResourceDesc, expectDockingTime }
      applications.unshift({ id, orderNo, status: pending.code, submitTime: timeText(), ...wish })
      return c.json(ok())
    })
    .post('/client/resource/withdraw', async c => {
      // This call sends a form, not JSON, so the id arrives as text and is compared as text.
      const { id: wanted } = await c.req.parseBody()
      const found = applicationsOf(c.var.account).find(({ id }) => String(id) === wanted)
      // An unknown id leaves the status undefined, which is not pending either, so it gets the
      // same refusal as a request already being handled or withdrawn.
      if (found?.status !== pending.code) return c.json(refuse('客服已经跟进，不能撤回'))
      // Changes the stored request itself, so the list and the remaining chances follow at once.
      found.status = RESOURCE_STATUS.cancelled.code
      return c.json(ok())
    }),
} satisfies Family
