import { fieldsOf, firstOf, numberOf, numericId, rowsOf, textOf } from '@/core/answer'
import { httpDelete, httpGet, httpPost } from '@/core/request'

// Silent, as all of these: the pages tell by themselves what went wrong.
const send = (path: string, body: object) => httpPost(`/client/my/${path}`, body, { silent: true, accept: true })
const remove = (path: string) => httpDelete(`/client/my/${path}`, undefined, { silent: true, accept: true })

export const dissolveTeam = (teamId: string) => send('dissolve', { teamId })
export const quitTeam = (teamId: string) => send('quit', { teamId })

/** Some servers know only the second way. */
export const removeTeamMember = (teamId: string, memberId: string) =>
  send('removeMember', { teamId, memberId }).catch(() =>
    remove(`team/${encodeURIComponent(teamId)}/member/${encodeURIComponent(memberId)}`),
  )

/** A friend whom the user can take into a team; texts may be empty. */
export interface FriendCandidate {
  id: string
  name: string
  /** What they are. */
  identity: string
  strength: number
  reputation: number
  avatar: string
}

export async function listTeamFriends(page: { page: number; limit: number }): Promise<FriendCandidate[]> {
  const { data } = fieldsOf(await send('friends', page))
  const { dataList, list } = fieldsOf(data)
  return rowsOf(dataList ?? list ?? data).map(friend => ({
    id: textOf(friend.id, friend.userId, friend.accountId),
    name: textOf(friend.nickname, friend.nickName, friend.name),
    identity: textOf(friend.identity, friend.identityName, friend.role),
    strength: numberOf(firstOf(friend.powerValue, friend.strengthTotal, friend.power)),
    reputation: numberOf(firstOf(friend.reputation, friend.reputationTotal, friend.score)),
    avatar: textOf(friend.avatar, friend.avatarUrl),
  }))
}

export const createPersonalTeam = (team: { teamName: string; members: { memberId: string; roleName: string }[] }) =>
  send('createTeam', team)

export const addFriendsToTeam = (teamId: string, friendIds: string[]) =>
  send('addFriends', {
    teamId: numericId(teamId),
    friends: friendIds.map(friendAccountId => ({ friendAccountId, roleName: '' })),
  })

/** A part of an organisation, with those below it. */
export interface OrgDepartment {
  id: string
  name: string
  members: OrgMember[]
  children: OrgDepartment[]
}

export interface OrgMember {
  id: string
  name: string
  avatar: string
  isManager: boolean
  position: string
}

const departmentsOf = (departments: unknown): OrgDepartment[] =>
  rowsOf(departments).map(department => ({
    id: textOf(department.deptId),
    name: textOf(department.deptName),
    members: rowsOf(department.employees).map(person => ({
      id: textOf(person.userId),
      name: textOf(person.displayName, person.nickName, person.username),
      avatar: textOf(person.avatarUrl),
      isManager: Number(person.leader) === 1,
      position: textOf(person.position),
    })),
    children: departmentsOf(department.children),
  }))

/** The organisations that the user belongs to. */
export const getOrgTree = async (): Promise<OrgDepartment[]> =>
  departmentsOf(fieldsOf(await httpGet('/client/my/tree', undefined, { silent: true, accept: true })).data)

export const removeDeptMember = (deptId: string, userId: string) =>
  remove(`dept/${encodeURIComponent(deptId)}/user/${encodeURIComponent(userId)}`)
