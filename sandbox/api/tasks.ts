import { Hono } from 'hono'
import { textOf, type Fields } from '@/core/answer'
import { findMember } from '../chat/members'
import { allTasks, dayText, plansOf, type Plan, type Task } from '../plans'
import { ok, refuse, type Call, type Env, type Family } from '../server'
import { DAY, timeText, withAddresses, type Account } from '../world'

/** See the app's table of the same name. */
function finishStatusOf({ progress, planFinishDate, finishedAt = '' }: Task): number {
  if (progress >= 100) return finishedAt.slice(0, 10) > planFinishDate ? 3 : 4
  return planFinishDate < dayText(0) ? 2 : planFinishDate <= dayText(2) ? 1 : 0
}

const person = ({ id, name, avatar }: Account) => ({ id, memberName: name, avatarUrl: avatar })

export const taskRow = (plan: Plan, task: Task) => ({
  id: task.id,
  name: task.content,
  content: task.content,
  itemName: plan.name,
  parentId: plan.id,
  progress: task.progress,
  startTime: `${task.startDate} 09:00:00`,
  planFinishTime: `${task.planFinishDate} 18:00:00`,
  finishStatus: finishStatusOf(task),
  examineStatus: task.reports.some(({ status, executor }) => status === 0 && executor === task.executor) ? 1 : 0,
  deliveryType: task.deliveryType,
  createName: plan.owner.name,
  createAvatarUrl: plan.owner.avatar,
  createUserId: plan.owner.id,
  members: [person(task.executor)],
})

/** A task that the caller publishes or carries out. */
export const findTask = ({ var: { account } }: Call, id: unknown) =>
  allTasks().find(({ plan, task }) => String(task.id) === String(id) && [plan.owner, task.executor].includes(account))

/** Somebody else takes a task over, which is noted with it. */
function handOver(task: Task, to: Account, outStatus: number, remark: string, planFinishDate = task.planFinishDate): void {
  const timeOfTask = () => `${task.startDate} 09:00:00~${task.planFinishDate} 18:00:00`
  const oldTime = timeOfTask()
  Object.assign(task, { executor: to, planFinishDate })
  task.flow.push({ operateTime: timeText(), outStatus, operateUser: to.name, oldTime, newTime: timeOfTask(), remark })
}

const rewardsOf = (plans: Plan[], mine: (task: Task) => boolean) =>
  plans
    .map(plan => ({
      itemName: plan.name,
      detailsVos: plan.tasks
        .filter(task => task.finishedAt && mine(task))
        .map(({ content, finishedAt }) => ({ content, actualFinishTime: finishedAt, reward: 10 + content.length })),
    }))
    .filter(({ detailsVos }) => detailsVos.length)

export default {
  signedIn: new Hono<Env>()
    .get('/ai/tasks/info', c => {
      const found = findTask(c, c.req.query('taskId'))
      return c.json(found ? withAddresses(ok(taskRow(found.plan, found.task))) : refuse('任务不存在'))
    })
    .get('/ai/tasks/list/taskByItemId', c => {
      const plan = plansOf(c.var.account).find(({ id }) => String(id) === c.req.query('itemId'))
      if (!plan) return c.json(refuse('计划不存在'))
      const rows = plan.tasks.map(({ id, executor, planFinishDate, content, confirmStatus }) => ({
        id,
        memberName: executor.name,
        planFinishTime: `${planFinishDate} 18:00:00`,
        content,
        confirmStatus,
      }))
      return c.json(ok(rows))
    })
    .get('/ai/tasks/flowRecord', c => {
      const found = findTask(c, c.req.query('id'))
      if (!found) return c.json(refuse('任务不存在'))
      const rows = found.task.flow.map(({ oldTime, newTime, ...entry }) => ({
        ...entry,
        finishStatus: 5,
        progress: found.task.progress,
        oldStartAndEndTime: oldTime,
        newStartAndEndTime: newTime,
      }))
      return c.json(ok(rows))
    })
    .put('/ai/tasks/reassign', async c => {
      const { taskId, receiveUserId, remark } = await c.req.json<Fields>()
      const found = findTask(c, taskId)
      const receiver = findMember(receiveUserId)?.account
      if (!found || found.plan.owner !== c.var.account) return c.json(refuse('只有发布人可以改派任务'))
      if (!receiver) return c.json(refuse('接收人不存在'))
      if (receiver === found.task.executor) return c.json(refuse('任务已经由该成员执行'))
      handOver(found.task, receiver, 2, textOf(remark))
      return c.json(ok())
    })
    .put('/ai/tasks/dissent', async c => {
      const { taskId, reason } = await c.req.json<Fields>()
      const found = findTask(c, taskId)
      if (!found || found.task.executor !== c.var.account) return c.json(refuse('任务不存在'))
      const { plan, task } = found
      const other = plan.tasks.map(({ executor }) => executor).find(executor => executor !== c.var.account)
      const process = [`分析困难：${textOf(reason)}`, '查看团队成员的工作量']
      if (!other) return c.json(ok({ memberName: '', process: [...process, '没有空闲的成员可以接手'] }))
      const planFinishDate = timeText(Date.parse(task.planFinishDate) + 3 * DAY).slice(0, 10)
      handOver(task, other, 1, textOf(reason), planFinishDate)
      const result = { memberName: other.name, startTime: task.startDate, endTime: planFinishDate }
      return c.json(ok({ ...result, process: [...process, `${other.name}近期任务较少`] }))
    })
    .get('/ai/tasks/myReward', c => {
      const { startTime = '', endTime = '9999' } = c.req.query()
      const plans = [...new Set(allTasks().map(({ plan }) => plan))]
      const isOwn = (task: Task) =>
        task.executor === c.var.account && task.finishedAt! >= startTime && task.finishedAt! <= endTime
      return c.json(ok(rewardsOf(plans, isOwn)))
    })
    .get('/ai/tasks/myItemReward', c => {
      const own = plansOf(c.var.account)
      const members = [...new Set(own.flatMap(({ tasks }) => tasks.map(({ executor }) => executor)))]
      const groups = members.map(member => ({
        memberName: member.name,
        quorvaneTaskMyRewardVos: rewardsOf(own, ({ executor }) => executor === member),
      }))
      return c.json(ok(groups.filter(({ quorvaneTaskMyRewardVos }) => quorvaneTaskMyRewardVos.length)))
    }),
} satisfies Family
