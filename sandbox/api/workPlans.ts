import { Hono } from 'hono'
import { rowsOf, numberOf, textOf, type Fields } from '@/core/answer'
import { addPlan, dayText, newTask, plans, plansOf, progressOf, type Plan, type Task } from '../plans'
import { ok, pageOf, refuse, type Call, type Env, type Family } from '../server'
import { accountOfPhone, withAddresses } from '../world'
import { candidatesOf, teamNumbered, teamsOf, type WorkTeam } from '../workTeams'
import { taskRow } from './tasks'

const DAY_TEXT = /^\d{4}-\d\d-\d\d$/

const planRow = (plan: Plan) => ({
  id: plan.id,
  name: plan.name,
  periodType: plan.periodType,
  status: plan.status,
  progress: plan.tasks.length ? `${progressOf(plan)}%` : null,
  startTime: `${plan.startDate} 00:00:00`,
  planFinishTime: `${plan.planFinishDate} 00:00:00`,
  taskCount: plan.tasks.length || null,
  teamName: plan.team?.name ?? null,
})

const planMembers = ({ members }: WorkTeam) =>
  [...members].map(([{ id, name, avatar }, roles]) => ({ id, nickName: name, avatarUrl: avatar, roleName: roles.join('、') }))

const STEPS = ['明确目标和验收标准', '收集资料并比较方案', '写出执行方案', '完成第一阶段', '复盘并交付成果']

/** The AI's idea of who does what by when. One person alone cannot carry a plan. */
function splitOf(plan: Plan, team: WorkTeam) {
  const members = planMembers(team)
  const [from, to] = [plan.startDate, plan.planFinishDate].map(day => new Date(day).getTime())
  const dayAt = (part: number) => new Date(from! + (to! - from!) * part).toISOString().slice(0, 10)
  return {
    teamId: team.id,
    teamName: team.name,
    members,
    name: plan.name,
    content: plan.content || `围绕“${plan.name}”，分 ${STEPS.length} 步推进，每一步都有人负责。`,
    startDate: plan.startDate,
    planFinishDate: plan.planFinishDate,
    infeasibilityReasons: members.length > 1 ? [] : ['团队只有 1 人，无法同时推进多项任务', '没有人负责验收'],
    taskDtos: STEPS.map((step, i) => {
      const member = members[i % members.length]
      return {
        content: `${plan.name}：${step}`,
        name: member?.nickName,
        memberId: member?.id,
        recommendMemberId: member?.id,
        serialNumber: i + 1,
        businessId: String(plan.id * 100 + i + 1),
        startDate: dayAt(i / STEPS.length),
        planFinishDate: dayAt((i + 1) / STEPS.length),
        deliveryType: i === 2 ? 73 : 0,
        difficulty: 3,
        timeConsuming: 480,
      }
    }),
  }
}

const ownPlan = (c: Call, id: unknown): Plan | undefined => plansOf(c.var.account).find(plan => String(plan.id) === String(id))

const drafts = new Hono<Env>()
  .get('/ai/items/itemPlan', c => {
    const { pageNum = 1, pageSize = 10, periodType } = c.req.query()
    const found = plansOf(c.var.account).filter(plan => !periodType || plan.periodType === Number(periodType))
    const pages = Math.ceil(found.length / Number(pageSize))
    const rows = pageOf(found, pageNum, pageSize).map(planRow)
    return c.json({ ...ok(), rows, total: found.length, page: Number(pageNum), pages })
  })
  .put('/ai/items/time/:id', async c => {
    const plan = ownPlan(c, c.req.param('id'))
    const { startDate, planFinishDate } = await c.req.json<Record<string, string>>()
    if (!plan || plan.status !== -1) return c.json(refuse('计划不存在，或已经开始执行'))
    if (!DAY_TEXT.test(startDate!) || !DAY_TEXT.test(planFinishDate!) || startDate! > planFinishDate!)
      return c.json(refuse('计划时间有误'))
    Object.assign(plan, { startDate, planFinishDate })
    return c.json(ok())
  })
  .get('/ai/items/recommendTeam', c => {
    if (!ownPlan(c, c.req.query('itemId'))) return c.json(refuse('计划不存在'))
    const teams = teamsOf(c.var.account).map(team => ({ teamId: team.id, teamName: team.name, members: planMembers(team) }))
    return c.json(withAddresses(ok(teams)))
  })
  .post('/ai/items/selectTeam', async c => {
    const { itemId, teamId } = await c.req.json<Fields>()
    const [plan, team] = [ownPlan(c, itemId), teamNumbered(c.var.account, teamId)]
    if (!plan || !team) return c.json(refuse('计划或团队不存在'))
    return c.json(withAddresses({ ...ok(splitOf(plan, team)), msg: '任务拆解完成' }))
  })
  .post('/ai/items/saveSelectTeam', async c => {
    const { itemId, teamId, taskDtos } = await c.req.json<Fields>()
    const [plan, team] = [ownPlan(c, itemId), teamNumbered(c.var.account, teamId)]
    if (!plan || !team || plan.status !== -1) return c.json(refuse('计划或团队不存在，或计划已经开始执行'))
    const tasks = rowsOf(taskDtos).map(({ content, memberId, startDate, planFinishDate, deliveryType }) => ({
      content: textOf(content),
      executor: [...team.members.keys()].find(({ id }) => String(id) === String(memberId)),
      startDate: textOf(startDate),
      planFinishDate: textOf(planFinishDate),
      deliveryType: numberOf(deliveryType),
    }))
    const bad = tasks.findIndex(task => !task.content || !task.executor || !DAY_TEXT.test(task.startDate))
    if (!tasks.length || bad >= 0) return c.json(refuse(`第 ${bad + 1} 项任务不完整，请检查内容、执行人和时间`))
    plan.tasks = tasks.map(task => newTask({ ...task, executor: task.executor! }))
    Object.assign(plan, { team, status: 0 })
    return c.json({ ...ok(), msg: '' })
  })
  .post('/ai/items/getRoleMembers', c => {
    const plan = ownPlan(c, c.req.query('itemId'))
    if (!plan) return c.json(refuse('计划不存在'))
    return c.json(withAddresses(ok({ roleNames: ['项目负责人', '方案设计', '执行交付'], ...candidatesOf(c.var.account) })))
  })

/** Under way, or overdue. */
const isRunning = ({ status }: Plan): boolean => [0, 1].includes(status)

/** Plans that are carried out: what their members are asked, and what their publisher follows. */
const board = new Hono<Env>()
  .get('/ai/items/pendingExecution', c => {
    const isOwn = ({ executor, confirmStatus }: Task) => executor === c.var.account && confirmStatus === 1
    const own = plans.filter(isRunning).flatMap(plan => plan.tasks.filter(isOwn).map(task => taskRow(plan, task)))
    const schedules = own.map(({ id, finishStatus, startTime, planFinishTime, itemName }) => ({
      id: String(id),
      finishStatus,
      startTime,
      planFinishTime,
      itemName,
    }))
    return c.json(withAddresses(ok({ pendingExecutionTaskInfoVos: own, pendingExecutionItemVos: schedules })))
  })
  .get('/ai/items/unconfirmedItem', c => {
    const items = plans.map(plan => ({
      id: plan.id,
      itemName: plan.name,
      tasks: plan.tasks
        .filter(task => task.executor === c.var.account && task.confirmStatus === 0)
        .map(({ id, content, startDate }) => ({ id, content, startTime: `${startDate} 09:00:00` })),
    }))
    return c.json(ok(items.filter(({ tasks }) => tasks.length)))
  })
  .put('/ai/items/confirm/:id', async c => {
    const { id } = await c.req.parseBody()
    const tasks = plans.find(plan => String(plan.id) === id)?.tasks.filter(task => task.executor === c.var.account) ?? []
    if (id !== c.req.param('id') || !tasks.length) return c.json(refuse('没有需要您确认的任务'))
    for (const task of tasks) task.confirmStatus = 1
    return c.json({ ...ok(), msg: '任务确认成功' })
  })
  .get('/ai/items/alreadyRelease', c => {
    const { pageNum, pageSize } = c.req.query()
    const found = plansOf(c.var.account).filter(isRunning)
    const records = pageOf(found, pageNum, pageSize)
    return c.json(ok({ records: records.map(({ id, name, content }) => ({ id, name, content })), total: found.length }))
  })
  .get('/ai/items/infoByTask/:id', c => {
    const plan = ownPlan(c, c.req.param('id'))
    if (!plan) return c.json(refuse('计划不存在'))
    const answers = new Map(plan.tasks.map(task => [task.executor, task.confirmStatus]))
    const confirmed = [...answers.values()].filter(status => status === 1).length
    const tasks = plan.tasks.map(task => taskRow(plan, task))
    const { name, content } = plan
    const taskConfirmed = { confirmedCount: confirmed, count: answers.size }
    return c.json(withAddresses(ok({ name, content, progress: progressOf(plan), taskConfirmed, tasks })))
  })
  .get('/ai/items/getTeamMember', c => {
    const plan = ownPlan(c, c.req.query('itemId'))
    if (!plan) return c.json(refuse('计划不存在'))
    const members = plan.team ? [...plan.team.members.keys()] : plan.tasks.map(({ executor }) => executor)
    const rows = [...new Set(members)].map(({ id, name, avatar }) => ({ memberId: id, realName: name, avatarUrl: avatar }))
    return c.json(withAddresses(ok(rows)))
  })

export default {
  /** Tests begin with a plan of their own, and a task in it once it runs. */
  open: new Hono().post('/control/plan', async c => {
    const { phone, task } = await c.req.json<{ phone: string; task?: string }>()
    const executor = accountOfPhone(phone)
    if (!executor) return c.json(refuse('账号不存在'))
    const days = { startDate: dayText(0), planFinishDate: dayText(30) }
    const tasks = task ? [newTask({ content: task, executor, confirmStatus: 1, ...days })] : []
    const plan = addPlan(executor, { name: '展会筹备', status: task ? 0 : -1, tasks })
    return c.json(ok({ plan: plan.id, task: tasks[0]?.id }))
  }),
  signedIn: new Hono<Env>().route('/', drafts).route('/', board),
} satisfies Family
