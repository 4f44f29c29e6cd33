import {
  answerMessage,
  dataOf,
  fieldsOf,
  firstOf,
  isAnswered,
  isRecord,
  rowsOf,
  numberOf,
  splitTexts,
  textOf,
  type Fields,
} from '@/core/answer'
import { localDay, localTime } from '@/core/dates'
import { httpGet, httpPost, httpPut } from '@/core/request'
import { readWorkTask, type WorkTask } from './tasks'

/** The user's plans, from a goal to the tasks of a team. */

export interface WorkItem {
  id: string
  name: string
  periodType: number
  status: number
  /** In percent; some plans have none. */
  progress?: number
  /** The first and the last day. */
  startTime: string
  planFinishTime: string
  taskCount: string
  teamName: string
}

/** Percent are written as a number or as "85%". */
export function readProgress(value: unknown): number | undefined {
  const progress = numberOf(textOf(value).replaceAll('%', ''), NaN)
  return Number.isNaN(progress) ? undefined : Math.min(Math.max(progress, 0), 100)
}

const readWorkItem = (row: Fields): WorkItem => ({
  id: textOf(row.id),
  name: textOf(row.name),
  periodType: numberOf(row.periodType),
  status: numberOf(row.status, NaN),
  progress: readProgress(row.progress),
  startTime: localDay(row.startTime, row.startDate),
  planFinishTime: localDay(row.planFinishTime, row.planFinishDate),
  taskCount: textOf(row.taskCount),
  teamName: textOf(row.teamName),
})

export async function fetchItemPlans(query: { pageNum: number; pageSize: number; periodType?: number }) {
  const answer = fieldsOf(await httpGet('/ai/items/itemPlan', query))
  const pages = numberOf(answer.pages, Math.ceil(numberOf(answer.total, Infinity) / query.pageSize))
  return { plans: rowsOf(answer).map(readWorkItem), total: numberOf(answer.total), pages }
}

export const updateItemTime = (id: string, time: { startDate: string; planFinishDate: string }): Promise<unknown> =>
  httpPut(`/ai/items/time/${encodeURIComponent(id)}`, time, { sets: `plan/${id}/time` })

export interface PlanTeamMember {
  id: string
  name: string
  role: string
  avatar: string
  /** Works for somebody else. */
  external: boolean
}

const readMember = (member: Fields): PlanTeamMember => ({
  id: textOf(member.id),
  name: textOf(member.nickName, member.nickname, member.name),
  role: textOf(member.roleName, member.role, member.position, member.deptName),
  avatar: textOf(member.avatarUrl),
  external:
    member.external === true ||
    member.isExternal === true ||
    [member.name, member.nickName, member.nickname].some(name => textOf(name).includes('外部')),
})

export interface PlanTeam {
  teamId: string
  teamName: string
  members: PlanTeamMember[]
}

const readTeam = (team: Fields): PlanTeam => ({
  teamId: textOf(team.teamId),
  teamName: textOf(team.teamName),
  members: rowsOf(team.members).map(readMember),
})

/** Teams that suit the plan, as the AI sees it. */
export const fetchRecommendedTeams = async (itemId: string): Promise<PlanTeam[]> =>
  rowsOf(fieldsOf(await httpGet('/ai/items/recommendTeam', { itemId }, { silent: true })).data).map(readTeam)

/** A task of the plan, with its day of start and the day by which it is to be done. */
export interface PlanSplitTask {
  title: string
  /** What its member is told; the title where the server knows nothing more. */
  content: string
  startDate: string
  planFinishDate: string
  memberId: string
  /** Who is to do it, where the team doesn't tell. */
  memberName: string
  avatar: string
  /** Whom the AI has chosen. */
  recommendedId: string
  serialNumber?: number
  businessId: string
  deliveryType: number
  difficulty?: number
  /** In minutes. */
  timeConsuming?: number
}

export interface PlanSplit extends PlanTeam {
  name: string
  content: string
  startDate: string
  planFinishDate: string
  tasks: PlanSplitTask[]
  /** Why this team cannot carry the plan. */
  infeasibilityReasons: string[]
}

const numberIn = (value: unknown): number | undefined => (firstOf(value) === undefined ? undefined : numberOf(value))

function readTask(task: Fields, members: readonly PlanTeamMember[]): PlanSplitTask {
  const title = textOf(task.taskName, task.title, textOf(task.content).replace(/\s+/g, ' '), task.name)
  const named = textOf(task.name, task.memberName)
  return {
    title,
    content: textOf(task.content) || title,
    startDate: localDay(task.startDate),
    planFinishDate: localDay(task.planFinishDate),
    memberId: textOf(task.memberId),
    memberName: textOf(task.assigneeName, task.memberName, task.name),
    avatar: textOf(task.avatarUrl),
    recommendedId: textOf(
      task.recommendMemberId,
      task.initialMemberId,
      task.aiMemberId,
      task.memberId,
      named && members.find(({ name }) => name === named)?.id,
    ),
    serialNumber: numberIn(task.serialNumber),
    businessId: textOf(task.businessId),
    deliveryType: numberOf(task.deliveryType),
    difficulty: numberIn(task.difficulty),
    timeConsuming: numberIn(task.timeConsuming),
  }
}

export function readSplit(data: Fields): PlanSplit {
  const team = readTeam(data)
  return {
    ...team,
    name: textOf(data.name),
    content: textOf(data.content),
    startDate: localDay(data.startDate),
    planFinishDate: localDay(data.planFinishDate),
    tasks: rowsOf(data.taskDtos).map(task => readTask(task, team.members)),
    infeasibilityReasons: splitTexts(data.infeasibilityReasons),
  }
}

/** Has the AI split the plan into tasks for this team, which takes its time. `message` is what it says about it. */
export async function selectItemTeam(itemId: string, teamId: string): Promise<{ split: PlanSplit; message: string }> {
  const answer = fieldsOf(await httpPost('/ai/items/selectTeam', { itemId, teamId }, { silent: true }))
  if (!isRecord(answer.data)) throw answer
  return { split: readSplit(answer.data), message: answerMessage({ ...answer, data: undefined }) }
}

const taskDto = ({ content, startDate, planFinishDate, memberId, ...task }: PlanSplitTask): Fields => ({
  content,
  startDate,
  planFinishDate,
  memberId,
  serialNumber: task.serialNumber ?? 0,
  businessId: task.businessId || undefined,
  deliveryType: task.deliveryType,
  difficulty: task.difficulty,
  timeConsuming: task.timeConsuming,
})

/** Hands the tasks to those who are to do them. Answers the server's word on it. */
export async function saveSelectedItemTeam(itemId: string, teamId: string, tasks: readonly PlanSplitTask[]): Promise<string> {
  const request = { itemId, teamId, taskDtos: tasks.map(taskDto) }
  return answerMessage(await httpPost('/ai/items/saveSelectTeam', request, { silent: true, accept: { zero: true } }))
}

/** A plan whose tasks the user has been given and not yet accepted. */
interface UnconfirmedItem {
  id: string
  itemName: string
  tasks: { id: string; startTime: string; content: string }[]
}

export const listUnconfirmedItems = async (): Promise<UnconfirmedItem[]> =>
  rowsOf(fieldsOf(await httpGet('/ai/items/unconfirmedItem', undefined, { accept: true })).data).map(item => ({
    id: textOf(item.id),
    itemName: textOf(item.itemName),
    tasks: rowsOf(item.tasks).map(task => ({
      id: textOf(task.id),
      startTime: localTime(task.startTime),
      content: textOf(task.content),
    })),
  }))

/** The server reads a form here. */
export const confirmAiItem = (id: string): Promise<unknown> =>
  httpPut(`/ai/items/confirm/${encodeURIComponent(id)}`, new URLSearchParams({ id }), { accept: true })

/** A plan that the user has published, with the tasks of all its members. */
export interface PublishedItem {
  id: string
  name: string
  content: string
  progress: number
  confirmedCount: number
  count: number
  tasks: WorkTask[]
}

/** `row` is what a list has told of the plan already. Silent. */
export async function getPublishedItem(id: string, row?: Fields): Promise<PublishedItem> {
  const answer = httpGet(`/ai/items/infoByTask/${encodeURIComponent(id)}`, undefined, { silent: true })
  // One plan that the server doesn't tell of hides no other.
  const info = dataOf(row ? await answer.catch(refusal => (isAnswered(refusal) ? {} : Promise.reject(refusal))) : await answer)
  const { confirmedCount, count } = fieldsOf(info.taskConfirmed)
  return {
    id,
    name: textOf(info.name, row?.name),
    content: textOf(info.content, row?.content),
    progress: numberOf(info.progress),
    confirmedCount: numberOf(confirmedCount),
    count: numberOf(count),
    tasks: rowsOf(info.tasks).map(readWorkTask),
  }
}

async function pageOfPublished(page: { pageNum: number; pageSize: number }) {
  const answer = fieldsOf(await httpGet('/ai/items/alreadyRelease', page, { accept: { zero: true } }))
  const data = dataOf(answer)
  return {
    rows: rowsOf({ rows: data.records ?? answer.rows ?? data.rows }),
    total: numberOf(firstOf(data.total, answer.total), numberOf(data.pages) * numberOf(data.size)),
  }
}

export const countPublishedItems = async (): Promise<number> => (await pageOfPublished({ pageNum: 1, pageSize: 10 })).total

/** Asks for the tasks of each plan, too. */
export async function listPublishedItems(page: { pageNum: number; pageSize: number }) {
  const { rows, total } = await pageOfPublished(page)
  return { items: await Promise.all(rows.map(row => getPublishedItem(textOf(row.id), row))), total }
}

/** Somebody of a plan's team. */
export interface ItemTeamMember {
  memberId: string
  name: string
  avatar: string
}

export const listItemTeamMembers = async (itemId: string): Promise<ItemTeamMember[]> =>
  rowsOf(fieldsOf(await httpGet('/ai/items/getTeamMember', { itemId }, { accept: true })).data).map(member => ({
    memberId: textOf(member.memberId),
    name: textOf(member.realName, member.nickName),
    avatar: textOf(member.avatarUrl),
  }))
