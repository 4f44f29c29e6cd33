import { onScopeDispose, reactive } from 'vue'
import type { TeamCandidate, TeamRoleSource, WorkTeam } from '@/api/teams'
import { appEvents } from '@/core/events'
import { session } from '@/core/session'
import { showToast } from '@/platform/feedback'
import { openPage, pageUrl } from '@/platform/pages'
import { storage } from '@/platform/storage'

export interface TeamRole {
  name: string
  members: TeamCandidate[]
}

/** Somebody in one of their roles. */
interface Place {
  role: string
  id: string
}

interface Options {
  /** The plan for which the team is built; the people to choose from wait in the storage then. */
  itemId?: string
}

/** The roles of a team, and who takes them. Anybody may take several. */
export function useTeamRoles({ itemId }: Options = {}) {
  const people = { companyMembers: [] as TeamCandidate[], myFriends: [] as TeamCandidate[] }
  /** Everybody who was ever in the team on this page. */
  const known = new Map<string, TeamCandidate>()
  /** The roles that the server has named last. */
  let named: readonly string[] = []
  const remember = (members: readonly TeamCandidate[]) => members.forEach(member => known.set(member.id, member))

  function isFree(name: string): boolean {
    if (!name) showToast('角色名称不能为空')
    else if (roles.list.some(role => role.name === name)) showToast('角色名称已存在')
    else return true
    return false
  }

  const roles = reactive({
    list: [] as TeamRole[],

    get places(): Place[] {
      return roles.list.flatMap(({ name: role, members }) => members.map(({ id }) => ({ role, id })))
    },
    /** Roles that wait for somebody stay. */
    set places(places) {
      remember(roles.list.flatMap(({ members }) => members))
      const waiting = roles.list.filter(({ members }) => !members.length)
      const names = new Set([...places.map(({ role }) => role), ...waiting.map(({ name }) => name)])
      const membersOf = (name: string) => places.filter(({ role }) => role === name).flatMap(({ id }) => known.get(id) ?? [])
      roles.list = [...names].map(name => ({ name, members: membersOf(name) }))
    },

    /** Answers whether there is such a role now. */
    add(name: string): boolean {
      const isNew = isFree(name)
      if (isNew) roles.list.push({ name, members: [] })
      return isNew
    },

    rename(role: TeamRole, name: string): boolean {
      if (name === role.name) return true
      const isNew = isFree(name)
      if (isNew) role.name = name
      return isNew
    },

    /** What a project needs, or what is known of a team. Roles that are named again keep their members, and the user's own stay. */
    take({ roleNames, companyMembers, myFriends, members = [] }: TeamRoleSource & { members?: TeamCandidate[] }): void {
      remember(members)
      people.companyMembers = companyMembers ?? people.companyMembers
      people.myFriends = myFriends ?? people.myFriends
      if (!roleNames) return
      const before = roles.list
      const own = before.filter(({ name }) => ![...named, ...roleNames].includes(name))
      roles.list = [...roleNames.map(name => before.find(role => role.name === name) ?? { name, members: [] }), ...own]
      named = roleNames
    },

    /** Has the user choose who takes a role, on a page of its own. */
    choose({ name, members }: TeamRole): void {
      const chosen = { role: name, selectedIds: members.map(({ id }) => id).join() }
      if (itemId) storage.set('addMemberFromCreateTeamPlan', { itemId, ...people })
      const offered = itemId
        ? { itemId }
        : { companyMembers: JSON.stringify(people.companyMembers), myFriends: JSON.stringify(people.myFriends) }
      openPage(pageUrl('/packageSettings/my/myTeam/addMemberNew', { ...chosen, ...offered }))
    },
  })

  onScopeDispose(
    appEvents.on('membersSelected', ({ role: name, ids, members }) => {
      const role = roles.list.find(known => known.name === name)
      if (!role) return
      remember([...role.members, ...members])
      role.members = ids.flatMap(id => known.get(id) ?? [])
    }),
  )
  return roles
}

export type TeamRoles = ReturnType<typeof useTeamRoles>

/** Without anybody there is no team. */
export const checkPlaces = (places: readonly Place[]): { text: string } | undefined =>
  places.length ? undefined : { text: '请至少添加一个成员' }

/** The team as it is sent. The user leads it, and stands apart from the others. */
export function workTeamOf(places: readonly Place[], leaderComma: ',' | '，'): WorkTeam {
  const own = [session.clientId, session.accountId].filter(Boolean)
  const leader: string[] = []
  const others = new Map<string, string[]>()
  for (const { role, id } of places) {
    if (own.includes(id)) leader.push(role)
    else others.set(id, [...(others.get(id) ?? []), role])
  }
  return {
    teamLeaderRoleName: leader.join(leaderComma),
    teamMembers: [...others].map(([userId, names]) => ({ userId, roleName: names.join(/* sent */ '，') })),
  }
}

/** The page of a plan takes over the team that was built for it. */
export const returnTeamToPlan = (team: { itemId: string; teamId: string; teamName: string }): void =>
  void storage.set('selectTeamOnPlanSpareReturn', team)
