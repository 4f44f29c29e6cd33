import { dataOf, fieldsOf, firstOf, isRecord, numberOf, rowsOf, textOf, type Fields } from '@/core/answer'
import { fetchAllRows } from '@/core/pagedRows'
import { httpGet, httpPost, httpPut } from '@/core/request'

export interface TeamMember {
  memberId: string
  name: string
  avatar: string
  roleName: string
  isFounder: boolean
  /** Their real name is known. */
  isVerified: boolean
}

export interface Team {
  id: string
  name: string
  /** The user has founded it. */
  isOwn: boolean
  members: TeamMember[]
}

// 0 means yes.
const memberOf = (member: Fields): TeamMember => ({
  memberId: textOf(member.memberId),
  name: textOf(member.name, member.nickName, member.memberName),
  avatar: textOf(member.avatar),
  roleName: textOf(member.roleName),
  isFounder: numberOf(member.isLeader, 1) === 0,
  isVerified: !!textOf(member.realName),
})

/** One page of the user's teams, and how many there are in all; 0 where the server does not tell. */
export async function listMyTeams(page: { currentPage: number; pageSize: number }): Promise<{ teams: Team[]; total: number }> {
  const answer = await httpPost('/client/my/myTeams', page, { accept: true })
  const data = dataOf(answer)
  if (!fieldsOf(answer).data) throw answer
  const teams = rowsOf(data.dataList).map(row => ({
    id: textOf(row.id, row.teamId),
    name: textOf(row.name, row.teamName),
    isOwn: numberOf(row.isCreator, 1) === 0,
    members: rowsOf(row.members).map(memberOf),
  }))
  return { teams, total: numberOf(data.dataNumber) }
}

/** Whoever is in several teams counts once. */
export async function countTeams(): Promise<{ teams: number; people: number }> {
  let told = 0
  const teams = await fetchAllRows<Team>(async ({ pageNum, pageSize }) => {
    const page = await listMyTeams({ currentPage: pageNum, pageSize })
    told = page.total
    return told ? { rows: page.teams, isLast: pageNum * pageSize >= told } : page.teams
  })
  const people = new Set(teams.flatMap(({ members }) => members.map(({ memberId }) => memberId)).filter(Boolean))
  return { teams: told || teams.length, people: people.size }
}

/** Somebody who can work in a team. */
export interface TeamCandidate {
  id: string
  name: string
  avatar: string
}

/** Whom the user can put into a team; undefined where the server doesn't say. */
interface TeamPeople {
  companyMembers?: TeamCandidate[]
  myFriends?: TeamCandidate[]
}

const readPerson = (person: Fields, ...names: unknown[]): TeamCandidate => ({
  id: textOf(person.userId, person.id),
  name: textOf(...names),
  avatar: textOf(person.avatarUrl, person.avatar),
})

export const readPeople = (list: unknown): TeamCandidate[] =>
  rowsOf(list)
    .map(person => readPerson(person, person.name, person.nickName))
    .filter(({ id, name }) => id && name)

const peopleIn = ({ companyMemberInfos, myFriends }: Fields): TeamPeople => ({
  companyMembers: companyMemberInfos ? readPeople(companyMemberInfos) : undefined,
  myFriends: myFriends ? readPeople(myFriends) : undefined,
})

/** What a project needs: roles, and people who could take them. */
export interface TeamRoleSource extends TeamPeople {
  roleNames?: string[]
}

function readRoleSource(answer: unknown): TeamRoleSource {
  if (!isRecord(fieldsOf(answer).data)) throw answer
  const data = dataOf(answer)
  const { roleNames } = data
  return {
    ...peopleIn(data),
    roleNames: Array.isArray(roleNames) ? [...new Set(roleNames.map(name => textOf(name)).filter(Boolean))] : undefined,
  }
}

export const getRoleMembersByItem = async (itemId: string): Promise<TeamRoleSource> =>
  readRoleSource(await httpPost(`/ai/items/getRoleMembers?itemId=${encodeURIComponent(itemId)}`, {}, { accept: true }))

export const getRoleMembersByContent = async (content: string): Promise<TeamRoleSource> =>
  readRoleSource(await httpPost('/ai/work/getRoleMembers', { content: content.trim() }, { accept: true }))

/** A team as it is sent. Whoever has several roles has them in one text. */
export interface WorkTeam {
  teamLeaderRoleName: string
  teamMembers: { userId: string; roleName: string }[]
}

/** Answers the id of the new team, which the server gives alone or in a record; empty without one. */
export async function createWorkTeam(team: WorkTeam & { teamName: string }): Promise<{ teamId: string; answer: unknown }> {
  const answer = await httpPost('/ai/work/createTeam', team, { accept: true })
  const { data } = fieldsOf(answer)
  const { teamId, id, team: inner } = fieldsOf(data)
  return { teamId: textOf(firstOf(teamId, id, fieldsOf(inner).id), data), answer }
}

export const updateWorkTeam = (team: WorkTeam & { teamId: string; memoryId?: string }): Promise<unknown> =>
  httpPut('/ai/work/updateTeam', team, { accept: true })

export interface WorkTeamInfo extends TeamPeople {
  teamId: string
  teamName: string
  /** Whoever has several roles stands here once for each; without a role the name is empty. */
  members: (TeamCandidate & { roleName: string })[]
}

/** Members come one by one or by their roles. */
function readMembers(entry: Fields): WorkTeamInfo['members'] {
  const people = Array.isArray(entry.members) ? rowsOf(entry.members) : [entry]
  return people.map(person => ({
    ...readPerson(person, person.nickName, person.username, person.name),
    roleName: textOf(person.roleName ?? entry.roleName),
  }))
}

export async function getWorkTeamInfo(teamId: string): Promise<WorkTeamInfo> {
  const answer = await httpGet('/ai/work/getTeamInfo', { teamId }, { accept: true })
  const data = dataOf(answer)
  if (!isRecord(fieldsOf(answer).data)) throw answer
  return {
    ...peopleIn(data),
    teamId: textOf(data.teamId),
    teamName: textOf(data.teamName, data.name),
    members: rowsOf(data.members).flatMap(readMembers),
  }
}

/** Takes the step that the agent has offered in a conversation. */
export const processNextWorkStep = (memoryId: string, status: number): Promise<unknown> =>
  httpGet('/ai/work/processNext', { memoryId, status })
