import { Hono } from 'hono'
import type { Fields } from '@/core/answer'
import { personNamed } from '../people'
import { ok, type Env, type Family } from '../server'
import { demoAccount, perAccount } from '../world'

const member = (memberName: string) => ({ memberId: String(personNamed(memberName).account.id), memberName })

const teamsOf = perAccount(account =>
  account === demoAccount
    ? [
        { id: 1, name: '新材料展筹备组', members: ['林知夏', '陈默', '何静'].map(member) },
        { id: 2, name: '华东渠道组', members: ['林知夏', '周雨桐', '马俊杰', '欧阳文轩'].map(member) },
      ]
    : [],
)

const pendingOf = perAccount(account =>
  account === demoAccount
    ? ['确认展位图', '寄出型材样品', '汇总渠道报价'].map((taskName, i) => ({ taskId: i + 1, taskName }))
    : [],
)

export default {
  signedIn: new Hono<Env>()
    .post('/client/my/myTeams', async c => {
      const { currentPage, pageSize } = await c.req.json<Fields>()
      const from = (Number(currentPage) - 1) * Number(pageSize)
      const teams = teamsOf(c.var.account)
      return c.json(ok({ dataList: teams.slice(from, from + Number(pageSize)), dataNumber: teams.length }))
    })
    .get('/ai/items/pendingExecution', c => c.json(ok({ pendingExecutionTaskInfoVos: pendingOf(c.var.account) }))),
} satisfies Family
