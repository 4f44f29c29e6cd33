import { personNamed } from './people'
import { DAY, demoAccount, timeText, type Account } from './world'
import { proposedTeam, teamsOf, type WorkTeam } from './workTeams'

interface Report {
  id: number
  content: string
  progress: number
  oldProgress?: number
  filePaths: string
  /** 0 waits, 1 passed, 2 rejected, 3 changed. */
  status: number
  reason: string
  createTime: string
  auditTime?: string
  executor: Account
}

export interface Task {
  id: number
  content: string
  executor: Account
  startDate: string
  planFinishDate: string
  deliveryType: number
  progress: number
  /** 0 not yet, 1 accepted, 2 disputed. */
  confirmStatus: number
  reports: Report[]
  flow: { operateTime: string; outStatus: number; operateUser: string; oldTime: string; newTime: string; remark: string }[]
  finishedAt?: string
}

export interface Plan {
  id: number
  owner: Account
  name: string
  content: string
  periodType: number
  status: number
  startDate: string
  planFinishDate: string
  team?: WorkTeam
  tasks: Task[]
}

/** The day so many days from now. */
export const dayText = (days: number): string => timeText(Date.now() + days * DAY).slice(0, 10)

/** All plans, the newest first. */
export const plans: Plan[] = []
let nextId = 7001

export function addPlan(owner: Account, given: Partial<Plan> & { name: string }): Plan {
  const plan: Plan = {
    id: nextId++,
    owner,
    content: '',
    periodType: 4,
    status: -1,
    startDate: dayText(0),
    planFinishDate: dayText(90),
    tasks: [],
    ...given,
  }
  plans.unshift(plan)
  return plan
}

export const plansOf = (account: Account): Plan[] => plans.filter(({ owner }) => owner === account)

export const newTask = (given: Pick<Task, 'content' | 'executor' | 'startDate' | 'planFinishDate'> & Partial<Task>): Task => ({
  id: nextId++,
  deliveryType: 0,
  progress: 0,
  confirmStatus: 0,
  reports: [],
  flow: [],
  ...given,
})

export const allTasks = (): { plan: Plan; task: Task }[] => plans.flatMap(plan => plan.tasks.map(task => ({ plan, task })))

export function addReport(task: Task, given: Pick<Report, 'content' | 'progress'> & Partial<Report>): Report {
  const { executor } = task
  const report = { id: nextId++, filePaths: '', status: 0, reason: '', createTime: timeText(), executor, ...given }
  task.reports.push(report)
  return report
}

/** What the publisher has agreed to counts from now on. */
export function setProgress(task: Task, progress: number): void {
  task.progress = progress
  task.finishedAt = progress >= 100 ? timeText() : undefined
}

export const progressOf = ({ tasks }: Plan): number =>
  tasks.length ? Math.round(tasks.reduce((sum, { progress }) => sum + progress, 0) / tasks.length) : 0

type Row = [content: string, executor: string, from: number, to: number, progress: number, more?: Partial<Task>]

const tasksOf = (rows: Row[]): Task[] =>
  rows.map(([content, executor, from, to, progress, more]) =>
    newTask({
      content,
      executor: personNamed(executor).account,
      startDate: dayText(from),
      planFinishDate: dayText(to),
      progress,
      confirmStatus: 1,
      finishedAt: progress >= 100 ? timeText(Date.now() + (to - 1) * DAY) : undefined,
      ...more,
    }),
  )

/** What has been done and is over, or is still far away. */
const OLDER: [name: string, periodType: number, status: number, from: number, to: number, progress: number][] = [
  ['三年渠道布局', 6, 0, -200, 900, 15],
  ['年度经营目标', 5, 0, -120, 245, 38],
  ['仓储系统升级', 3, 1, -60, -4, 80],
  ['一季度回款计划', 4, 4, -150, -60, 100],
  ['客户拜访周', 2, 3, -30, -23, 100],
  ['周五盘点', 1, 4, -12, -12, 100],
  ['老客户回访', 3, 4, -95, -65, 100],
  ['春季对接会', 2, 4, -40, -33, 100],
]
for (const [name, periodType, status, from, to, progress] of OLDER.toReversed()) {
  const tasks = tasksOf([['推进并复盘', '赵临川', from, to, progress]])
  addPlan(demoAccount, { name, periodType, status, startDate: dayText(from), planFinishDate: dayText(to), tasks })
}

const channels = addPlan(demoAccount, {
  name: '华东渠道拓展',
  content: '一个季度内在江浙沪签下 12 家区域经销商，并让他们完成首单。',
  status: 0,
  startDate: dayText(-20),
  planFinishDate: dayText(70),
  team: teamsOf(demoAccount)[1],
  tasks: tasksOf([
    ['整理江浙沪目标经销商名单', '周雨桐', -20, 1, 60],
    ['确定首批样品的物流方案', '马俊杰', -18, -6, 100],
    ['起草区域代理协议', '欧阳文轩', -12, -2, 35],
    ['制作招商手册', '林知夏', -8, 9, 20, { deliveryType: 73 }],
  ]),
})
const [names, , contract] = channels.tasks
addReport(names!, {
  content: '江苏、浙江的名单已核对，共 46 家。',
  progress: 60,
  status: 1,
  createTime: timeText(Date.now() - 6 * DAY),
})
addReport(names!, {
  content: '上海部分完成，附上汇总表和现场照片。',
  progress: 90,
  filePaths: '/client/storage/fetch/产品手册.pdf,/static/items/samples.webp',
  createTime: timeText(Date.now() - 4 * 3_600_000),
})
addReport(contract!, {
  content: '主要条款已写完。',
  progress: 35,
  oldProgress: 60,
  status: 3,
  reason: '退货条款还没有写。',
  createTime: timeText(Date.now() - 3 * DAY),
})

addPlan(demoAccount, { name: '秋季新品发布', periodType: 3, startDate: dayText(14), planFinishDate: dayText(44) })
// A conversation of the ready account has led to it.
addPlan(demoAccount, {
  name: '华东园区储能样板',
  content: '三个月内在华东做出一个储能样板。',
  status: 0,
  startDate: dayText(-12),
  planFinishDate: dayText(78),
  team: proposedTeam('华东市场组'),
  tasks: tasksOf([
    ['确认需求', '赵临川', -12, 4, 30],
    ['设计方案', '宋怀瑾', 5, 24, 0],
    ['验证样板', '孙怡然', 25, 60, 0],
    ['批量交付', '赵临川', 61, 78, 0],
  ]),
})

addPlan(personNamed('何静').account, {
  name: '新材料展参展',
  content: '以 36 平米展位参加新材料展，拿到 200 条有效线索。',
  status: 0,
  startDate: dayText(-15),
  planFinishDate: dayText(20),
  tasks: tasksOf([
    ['确认展位图', '林知夏', -10, 2, 40],
    ['寄出型材样品', '林知夏', -6, -1, 70],
    ['写一份展会宣传文档', '林知夏', -3, 12, 0, { deliveryType: 73 }],
    ['搭建展位', '何静', 10, 18, 0],
  ]),
})
addPlan(personNamed('周雨桐').account, {
  name: '春季联名礼盒',
  content: '两个月内推出一款联名礼盒。',
  status: 0,
  tasks: tasksOf([
    ['确定礼盒内的产品和数量', '林知夏', 1, 8, 0, { confirmStatus: 0 }],
    ['核对包装成本', '林知夏', 6, 15, 0, { confirmStatus: 0 }],
  ]),
})
addPlan(personNamed('赵临川').account, { name: '华北市场开拓', periodType: 3, planFinishDate: dayText(30) })
