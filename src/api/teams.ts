import { accepted, dataOf, fieldsOf, isOk, listOf, numberOf, textOf } from '@/core/answer'
import { httpGet, httpPost } from '@/core/request'

export interface Team {
  id: string
  name: string
  members: { memberId: string }[]
}

/** One page of the user's teams, and how many there are in all; 0 where the server does not tell. */
export async function listMyTeams(page: { currentPage: number; pageSize: number }): Promise<{ teams: Team[]; total: number }> {
  const answer = await httpPost('/client/my/myTeams', page)
  const data = dataOf(answer)
  if (!isOk(answer) || !fieldsOf(answer).data) throw answer
  const teams = listOf(data.dataList).map(row => ({
    id: textOf(row.id, row.teamId),
    name: textOf(row.name, row.teamName),
    members: listOf(row.members).map(member => ({ memberId: textOf(member.memberId) })),
  }))
  return { teams, total: numberOf(data.dataNumber) }
}

const PAGE_SIZE = 100

/** Whoever is in several teams counts once. */
export async function countTeams(): Promise<{ teams: number; people: number }> {
  const people = new Set<string>()
  let teams = 0
  for (let currentPage = 1; ; currentPage++) {
    const page = await listMyTeams({ currentPage, pageSize: PAGE_SIZE })
    teams += page.teams.length
    for (const { memberId } of page.teams.flatMap(({ members }) => members)) if (memberId) people.add(memberId)
    const isLast = page.teams.length < PAGE_SIZE || (page.total > 0 && teams >= page.total)
    if (isLast) return { teams: page.total || teams, people: people.size }
  }
}

/** The tasks that wait for the user. */
export async function listPendingExecution() {
  const answer = accepted(await httpGet('/ai/items/pendingExecution'))
  return listOf(dataOf(answer).pendingExecutionTaskInfoVos)
}
