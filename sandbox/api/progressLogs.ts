import { Hono } from 'hono'
import { fieldsOf, numberOf, textOf, type Fields } from '@/core/answer'
import { addReport, allTasks, setProgress } from '../plans'
import { ok, refuse, type Call, type Env, type Family } from '../server'
import { timeText, withAddresses } from '../world'
import { findTask } from './tasks'

/** A task's executor reports on it; answers what is wrong with that. */
function report(c: Call, { taskId, content, filePaths, progress }: Fields): string | undefined {
  const task = findTask(c, taskId)?.task
  if (!task || task.executor !== c.var.account) return '任务不存在'
  if (task.reports.some(({ status, executor }) => status === 0 && executor === task.executor)) return '上一次汇报还在等待审核'
  if (!textOf(content) && !textOf(filePaths) && progress === undefined) return '请填写汇报内容'
  addReport(task, { content: textOf(content), filePaths: textOf(filePaths), progress: numberOf(progress, task.progress) })
  return undefined
}

const findReport = (c: Call, id: unknown) =>
  allTasks()
    .flatMap(({ plan, task }) => task.reports.map(entry => ({ plan, task, entry })))
    .find(({ plan, entry }) => String(entry.id) === String(id) && [plan.owner, entry.executor].includes(c.var.account))

export default {
  signedIn: new Hono<Env>()
    .get('/ai/progressLogs/queryByTaskId', c => {
      const found = findTask(c, c.req.query('taskId'))
      if (!found) return c.json(refuse('任务不存在'))
      const { content, planFinishDate, progress, reports } = found.task
      const rows = [...new Set(reports.map(({ executor }) => executor))].map(executor => ({
        content,
        planFinishTime: `${planFinishDate} 18:00:00`,
        progress,
        memberName: executor.name,
        avatarUrl: executor.avatar,
        taskProgressLogDataVos: reports
          .filter(entry => entry.executor === executor)
          .map(entry => ({ ...entry, executor: undefined })),
      }))
      return c.json(withAddresses(ok(rows)))
    })
    .post('/ai/progressLogs/commitAudit', async c => {
      const problem = report(c, await c.req.json<Fields>())
      return c.json(problem ? refuse(problem) : ok())
    })
    .post('/ai/progressLogs/saveLogs', async c => {
      const reports = (await c.req.json<unknown[]>()).map(fieldsOf)
      const problem = reports.map(entry => report(c, entry)).find(Boolean)
      return c.json(problem ? refuse(problem) : { ...ok(), msg: '汇报成功' })
    })
    .put('/ai/progressLogs/update', async c => {
      const { id, content, progress } = await c.req.json<Fields>()
      const found = findReport(c, id)
      if (!found || found.entry.executor !== c.var.account || found.entry.status) return c.json(refuse('该汇报不能再修改'))
      Object.assign(found.entry, { content: textOf(content), progress: numberOf(progress) })
      return c.json(ok())
    })
    .post('/ai/progressLogs/audit', async c => {
      const { logId, status, reason, progress } = await c.req.json<Fields>()
      const found = findReport(c, logId)
      if (!found || found.plan.owner !== c.var.account) return c.json(refuse('只有发布人可以审核'))
      const { task, entry } = found
      if (entry.status) return c.json(refuse('该汇报已经审核'))
      if (![1, 2, 3].includes(Number(status)) || (status !== 1 && !textOf(reason))) return c.json(refuse('请填写原因'))
      Object.assign(entry, { status, reason: textOf(reason), auditTime: timeText() })
      if (status === 3) Object.assign(entry, { oldProgress: entry.progress, progress: numberOf(progress) })
      if (status !== 2) setProgress(task, entry.progress)
      return c.json({ ...ok(), msg: '审核完成' })
    }),
} satisfies Family
