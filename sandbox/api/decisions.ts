import { Hono } from 'hono'
import { fieldsOf, isRecord } from '@/core/answer'
import { adjustAnalysis, analysesOf, forgetAnalysis, regenerateVersion, selectVersion } from '../agent/analyses'
import { ok, refuse, type Call, type Env, type Family } from '../server'

const UNKNOWN = '分析项目不存在'
const projectOf = (c: Call) => analysesOf(c.var.account).find(({ projectId }) => projectId === c.req.param('projectId'))
const isBusy = ({ versions }: { versions: { status: number }[] }) => versions.some(({ status }) => status === 0)

export default {
  signedIn: new Hono<Env>()
    .put('/ai/decision-analysis/task/selectVersion', async c => {
      const { taskId, versionId } = await c.req.json()
      const analysis = analysesOf(c.var.account).find(known => known.taskId === taskId)
      if (!analysis?.versions.some(({ version_id }) => version_id === versionId)) return c.json(refuse('版本不存在'))
      selectVersion(c.var.account, analysis, versionId)
      return c.json(ok())
    })
    .post('/ai/decision-analysis/project/:projectId/adjust/:taskId', async c => {
      const analysis = projectOf(c)
      const { parameters } = fieldsOf(await c.req.json())
      if (!analysis || analysis.taskId !== c.req.param('taskId')) return c.json(refuse(UNKNOWN))
      if (isBusy(analysis)) return c.json(refuse('正在分析中，请稍候'))
      const isAllowed = ({ name, min, max }: (typeof analysis.decision.parameters)[number]) => {
        const value = isRecord(parameters) ? parameters[name] : undefined
        return typeof value === 'number' && value >= min && value <= max
      }
      if (!analysis.decision.parameters.every(isAllowed)) return c.json(refuse('参数超出范围'))
      adjustAnalysis(c.var.account, analysis, parameters as Record<string, number>)
      return c.json(ok())
    })
    .post('/ai/decision-analysis/project/:versionId/re-generate', c => {
      const versionId = c.req.param('versionId')
      const analysis = analysesOf(c.var.account).find(({ versions }) => versions.some(one => one.version_id === versionId))
      if (!analysis) return c.json(refuse('版本不存在'))
      if (isBusy(analysis)) return c.json(refuse('正在分析中，请稍候'))
      regenerateVersion(c.var.account, analysis, versionId)
      return c.json(ok())
    })
    .delete('/ai/decision-analysis/project/:projectId', c => {
      const analysis = projectOf(c)
      if (!analysis) return c.json(refuse(UNKNOWN))
      forgetAnalysis(c.var.account, analysis)
      return c.json(ok())
    }),
} satisfies Family
