import { Hono } from 'hono'
import { rowsOf, textOf, type Fields } from '@/core/answer'
import { findMember, memberOf } from '../chat/members'
import { ok, refuse, type Env, type Family } from '../server'
import { personNamed } from '../people'
import { demoAccount, perAccount, withAddresses, type Account } from '../world'
import { newTeam, teamNumbered, teamsOf, teamsWith } from '../workTeams'
import { scoresOf } from './socialProfiles'

const UNKNOWN = refuse('团队不存在，或您没有权限')

function removeFrom(account: Account, teamId: unknown, memberId: unknown) {
  const team = teamNumbered(account, teamId)
  const member = findMember(memberId)?.account
  return team && member && member !== account && team.members.delete(member) ? ok() : UNKNOWN
}

/** Roles by the people who take them; undefined when somebody does not exist. */
function membersIn(rows: Fields[], idName: string): [Account, string[]][] | undefined {
  const members = rows.map(row => [findMember(row[idName])?.account, textOf(row.roleName) ? [textOf(row.roleName)] : []] as const)
  return members.every(([account]) => account) ? (members as [Account, string[]][]) : undefined
}

interface Department {
  deptId: number
  deptName: string
  employees: { userId: number; displayName: string; avatarUrl: string; position: string; leader: 0 | 1 }[]
  children: Department[]
}

const department = (deptId: number, deptName: string, people: string[], children: Department[] = []): Department => ({
  deptId,
  deptName,
  employees: people.map((name, i) => {
    const { account, position } = personNamed(name)
    return { userId: account.id, displayName: name, avatarUrl: account.avatar, position, leader: i ? 0 : 1 }
  }),
  children,
})

const organizationsOf = perAccount((account): Department[] =>
  account === demoAccount
    ? [
        department(
          1,
          '北程科技（杭州）有限公司',
          ['林知夏'],
          [
            department(2, '产品部', ['陈屿'], [department(3, '设计组', ['顾南星'])]),
            department(4, '市场部', ['赵临川', '温若棠']),
          ],
        ),
      ]
    : [],
)

const withAll = (departments: Department[]): Department[] => departments.flatMap(one => [one, ...withAll(one.children)])

export default {
  signedIn: new Hono<Env>()
    .post('/client/my/friends', async c => {
      const { page, limit } = await c.req.json<{ page: number; limit: number }>()
      const friends = [...memberOf(c.var.account).friends.keys()].slice((page - 1) * limit, page * limit)
      const rows = friends.map(({ account, position }) => ({
        accountId: account.id,
        nickName: account.name,
        avatarUrl: account.avatar,
        identityName: position,
        strengthTotal: scoresOf(account).strengthValue,
        reputationTotal: scoresOf(account).reputationValue,
      }))
      return c.json(withAddresses(ok({ dataList: rows })))
    })
    .post('/client/my/createTeam', async c => {
      const { teamName, members } = await c.req.json<Fields>()
      const others = membersIn(rowsOf(members), 'memberId')
      if (!textOf(teamName) || !others) return c.json(refuse('团队名称或成员有误'))
      teamsOf(c.var.account).push(newTeam(textOf(teamName), new Map([[c.var.account, []], ...others])))
      return c.json(ok(null, { msg: '创建成功' }))
    })
    .post('/client/my/addFriends', async c => {
      const { teamId, friends } = await c.req.json<Fields>()
      const [team, added] = [teamNumbered(c.var.account, teamId), membersIn(rowsOf(friends), 'friendAccountId')]
      if (!team || !added) return c.json(UNKNOWN)
      for (const [account, roles] of added) if (!team.members.has(account)) team.members.set(account, roles)
      return c.json(ok())
    })
    .post('/client/my/dissolve', async c => {
      const team = teamNumbered(c.var.account, (await c.req.json()).teamId)
      if (!team) return c.json(UNKNOWN)
      const teams = teamsOf(c.var.account)
      teams.splice(teams.indexOf(team), 1)
      return c.json(ok())
    })
    .post('/client/my/quit', async c => {
      const { teamId } = await c.req.json()
      const found = teamsWith(c.var.account).find(
        ({ team, founder }) => String(team.id) === String(teamId) && founder !== c.var.account,
      )
      return c.json(found?.team.members.delete(c.var.account) ? ok() : UNKNOWN)
    })
    .post('/client/my/removeMember', async c => {
      const { teamId, memberId } = await c.req.json()
      return c.json(removeFrom(c.var.account, teamId, memberId))
    })
    .delete('/client/my/team/:teamId/member/:memberId', c =>
      c.json(removeFrom(c.var.account, c.req.param('teamId'), c.req.param('memberId'))),
    )
    .get('/client/my/tree', c => c.json(withAddresses(ok(organizationsOf(c.var.account)))))
    .delete('/client/my/dept/:deptId/user/:userId', c => {
      const { deptId, userId } = c.req.param()
      const found = withAll(organizationsOf(c.var.account)).find(one => String(one.deptId) === deptId)
      const place = found?.employees.findIndex(person => String(person.userId) === userId) ?? -1
      if (place < 0) return c.json(refuse('成员不存在'))
      if (userId === String(c.var.account.id)) return c.json(refuse('不能移除自己'))
      found!.employees.splice(place, 1)
      return c.json(ok())
    }),
} satisfies Family
