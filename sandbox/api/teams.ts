import { Hono } from 'hono'
import { rowsOf, textOf, type Fields } from '@/core/answer'
import { offerTeam } from '../agent/turns'
import { findMember } from '../chat/members'
import { ok, pageOf, refuse, type Env, type Family } from '../server'
import { withAddresses, type Account } from '../world'
import { candidatesOf, newTeam, teamNumbered, teamsOf, teamsWith, type WorkTeam } from '../workTeams'

const rolesIn = (names: unknown): string[] => textOf(names).split(/[,，]/).filter(Boolean)

/** The people of a team as the app sends them, its leader first; undefined when somebody does not exist. */
function membersOf(leader: Account, { teamLeaderRoleName, teamMembers }: Fields): WorkTeam['members'] | undefined {
  const members: WorkTeam['members'] = new Map([[leader, rolesIn(teamLeaderRoleName)]])
  for (const { userId, roleName } of rowsOf(teamMembers)) {
    const account = findMember(userId)?.account
    if (!account || !rolesIn(roleName).length) return undefined
    members.set(account, rolesIn(roleName))
  }
  return members
}

/** Members in the order of their roles, and at last whoever has none. */
function groupsOf({ members }: WorkTeam) {
  const people = [...members].map(([{ id, name, avatar }, roles]) => ({ userId: id, username: name, avatarUrl: avatar, roles }))
  const names = [...new Set(people.flatMap(({ roles }) => roles))]
  const groups = names.map(roleName => ({ roleName, members: people.filter(({ roles }) => roles.includes(roleName)) }))
  return [...groups, ...people.filter(({ roles }) => !roles.length)]
}

export default {
  signedIn: new Hono<Env>()
    .post('/client/my/myTeams', async c => {
      const { currentPage, pageSize } = await c.req.json<Fields>()
      const teams = teamsWith(c.var.account).map(({ team, founder }) => ({
        id: team.id,
        name: team.name,
        // 0 means yes.
        isCreator: founder === c.var.account ? 0 : 1,
        members: [...team.members].map(([person, roles]) => ({
          memberId: String(person.id),
          name: person.name,
          avatar: person.avatar,
          roleName: roles.join('、'),
          isLeader: person === founder ? 0 : 1,
          realName: person.company && person.name,
        })),
      }))
      return c.json(withAddresses(ok({ dataList: pageOf(teams, currentPage, pageSize), dataNumber: teams.length })))
    })
    .post('/ai/work/getRoleMembers', async c => {
      const { content } = await c.req.json<Fields>()
      if (!textOf(content)) return c.json(refuse('缺少项目内容'))
      const roleNames = ['项目负责人', '市场调研', '方案设计', '交付实施']
      return c.json(withAddresses(ok({ roleNames, ...candidatesOf(c.var.account) })))
    })
    .post('/ai/work/createTeam', async c => {
      const team = await c.req.json<Fields>()
      const name = textOf(team.teamName)
      const members = membersOf(c.var.account, team)
      if (!name || name.length > 20) return c.json(refuse('团队名称为 1 到 20 个字'))
      if (!members) return c.json(refuse('团队成员不存在，或没有角色'))
      const created = newTeam(name, members)
      teamsOf(c.var.account).push(created)
      offerTeam(c.var.account, created)
      return c.json({ ...ok({ teamId: created.id }), msg: '团队创建成功' })
    })
    .put('/ai/work/updateTeam', async c => {
      const change = await c.req.json<Fields>()
      const team = teamNumbered(c.var.account, change.teamId)
      const members = membersOf(c.var.account, change)
      if (!team || !members) return c.json(refuse('团队或成员不存在'))
      // The app sends nobody without a role.
      for (const [person, roles] of team.members) if (!roles.length && !members.has(person)) members.set(person, roles)
      team.members = members
      offerTeam(c.var.account, team)
      return c.json(ok())
    })
    .get('/ai/work/getTeamInfo', c => {
      const team = teamNumbered(c.var.account, c.req.query('teamId'))
      if (!team) return c.json(refuse('团队不存在'))
      const info = { teamId: team.id, teamName: team.name, members: groupsOf(team), ...candidatesOf(c.var.account) }
      return c.json(withAddresses(ok(info)))
    })
    .get('/ai/work/processNext', c => c.json(c.req.query('memoryId') ? ok() : refuse('缺少会话'))),
} satisfies Family
