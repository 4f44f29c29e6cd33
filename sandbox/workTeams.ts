import { memberOf } from './chat/members'
import { people, personNamed } from './people'
import { accounts, demoAccount, perAccount, type Account } from './world'

/** People with their roles; whoever has none only belongs to the team. */
export interface WorkTeam {
  id: number
  name: string
  members: Map<Account, string[]>
}

let nextId = 1

export const newTeam = (name: string, members: WorkTeam['members']): WorkTeam => ({ id: nextId++, name, members })

const seeded = (name: string, work: Record<string, string>): WorkTeam =>
  newTeam(
    name,
    new Map(Object.entries(work).map(([person, roles]) => [personNamed(person).account, roles ? roles.split('、') : []])),
  )

/** The teams that an account has built, the newest last. */
export const teamsOf = perAccount((account): WorkTeam[] =>
  account === demoAccount
    ? [
        seeded('新材料展筹备组', { 林知夏: '项目负责人', 陈默: '样品与展具', 何静: '展位搭建、现场执行' }),
        seeded('华东渠道组', { 林知夏: '项目负责人', 周雨桐: '渠道开拓', 马俊杰: '物流对接', 欧阳文轩: '' }),
      ]
    : [],
)

/** Every team that an account belongs to, its own before those of others. */
export const teamsWith = (account: Account): { team: WorkTeam; founder: Account }[] =>
  [account, ...accounts.filter(other => other !== account)].flatMap(founder =>
    teamsOf(founder)
      .filter(({ members }) => founder === account || members.has(account))
      .map(team => ({ team, founder })),
  )

/** Ready teams that the agent proposes beside the user's own. */
const PROPOSED: Record<string, Record<string, string>> = {
  华东市场组: { 赵临川: '市场拓展', 宋怀瑾: '客户关系', 孙怡然: '园区对接' },
  产品与交付组: { 陈屿: '产品设计', 徐清禾: '研发与交付' },
}

export const PROPOSED_TEAMS = Object.entries(PROPOSED).map(([teamName, work]) => ({ teamName, memberNames: Object.keys(work) }))

export const teamOptions = (account: Account): typeof PROPOSED_TEAMS => [
  ...teamsOf(account)
    .toReversed()
    .map(({ name, members }) => ({ teamName: name, memberNames: [...members.keys()].map(person => person.name) })),
  ...PROPOSED_TEAMS.filter(({ teamName }) => !teamsOf(account).some(({ name }) => name === teamName)),
]

export const proposedTeam = (name: string): WorkTeam => seeded(name, PROPOSED[name]!)

/** A proposed team becomes the user's own once they have chosen it. */
export function chooseTeam(account: Account, name: string): WorkTeam | undefined {
  const teams = teamsOf(account)
  const own = teams.find(team => team.name === name)
  if (own || !PROPOSED[name]) return own
  const team = proposedTeam(name)
  teams.push(team)
  return team
}

export const teamNumbered = (account: Account, id: unknown): WorkTeam | undefined =>
  teamsOf(account).find(team => String(team.id) === String(id))

const card = ({ id, name, avatar: avatarUrl }: Account) => ({ id, name, avatarUrl })

/** Whom an account can put into its teams. */
export function candidatesOf(account: Account) {
  const firm = account.company.slice(0, 4)
  const colleagues = people
    .map(person => person.account)
    .filter(other => firm && other !== account && other.company.startsWith(firm))
  return {
    companyMemberInfos: colleagues.map(card),
    myFriends: [...memberOf(account).friends.keys()].map(friend => card(friend.account)),
  }
}
