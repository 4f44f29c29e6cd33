import { accepted, dataOf, fieldsOf, firstOf, listOf, rowsOf, numberOf, textOf, timeOf, type Fields } from '@/core/answer'
import { localTime } from '@/core/dates'
import { httpGet, httpPut } from '@/core/request'

/** The tasks of plans: who does them by when, how far they are, and what they earn. */

export interface TaskPerson {
  name: string
  avatar: string
}

export const personOf = (person: Fields): TaskPerson => ({
  name: textOf(person.memberName, person.nickName, person.nickname),
  avatar: textOf(person.avatarUrl, person.avatar),
})

export interface WorkTask {
  id: string
  /** What is to be done. */
  title: string
  /** The plan that it belongs to. */
  itemId: string
  itemName: string
  /** In percent. */
  progress: number
  startTime: string
  planFinishTime: string
  /** See `TASK_FINISH_STATUS`. */
  finishStatus: number
  /** The publisher has not looked at the newest report yet. */
  waitsForAudit: boolean
  deliveryType: number
  publisher: TaskPerson
  members: TaskPerson[]
  /** Accounts that may judge its reports; none where the server doesn't tell. */
  ownerIds: string[]
}

const OWNER_FIELDS = [
  'createUserId',
  'publisherId',
  'publishUserId',
  'createId',
  'userId',
  'itemOwnerId',
  'itemUserId',
  'releaseUserId',
  'parentUserId',
  'itemCreateUserId',
]

export const readWorkTask = (task: Fields): WorkTask => ({
  id: textOf(task.id),
  title: textOf(task.content, task.name),
  itemId: textOf(task.parentId),
  itemName: textOf(task.itemName),
  progress: numberOf(task.progress),
  startTime: localTime(task.startTime),
  planFinishTime: localTime(task.planFinishTime),
  finishStatus: numberOf(task.finishStatus),
  waitsForAudit: numberOf(task.examineStatus) === 1,
  deliveryType: numberOf(task.deliveryType),
  publisher: {
    name: textOf(task.createName, task.createUserName, task.publisherName, task.nickName, task.userName),
    avatar: textOf(task.createAvatarUrl),
  },
  members: Array.isArray(task.members)
    ? rowsOf(task.members).map(member => ({ ...personOf(member), name: textOf(personOf(member).name, member.name) }))
    : [personOf(task)].filter(({ name }) => name),
  ownerIds: OWNER_FIELDS.map(field => textOf(task[field])).filter(Boolean),
})

/** The tasks that wait for the user. Their plan's schedule knows better how they stand. */
export async function listPendingExecution(): Promise<WorkTask[]> {
  const data = dataOf(await httpGet('/ai/items/pendingExecution', undefined, { accept: true }))
  const schedules = new Map(rowsOf(data.pendingExecutionItemVos).map(schedule => [textOf(schedule.id), schedule]))
  return rowsOf(data.pendingExecutionTaskInfoVos).map(row => {
    const { finishStatus, startTime, itemName, name } = schedules.get(textOf(row.id)) ?? {}
    return readWorkTask({
      ...row,
      finishStatus: firstOf(finishStatus, row.finishStatus),
      startTime: firstOf(startTime, row.startTime),
      itemName: firstOf(row.itemName, itemName, name, row.name),
    })
  })
}

/** A member's answer to a published plan. */
export interface TaskConfirmation {
  id: string
  memberName: string
  planFinishTime: string
  content: string
  /** 0 not yet, 1 accepted, 2 disputed. */
  confirmStatus: number
}

export const listTaskConfirmations = async (itemId: string): Promise<TaskConfirmation[]> =>
  rowsOf(fieldsOf(await httpGet('/ai/tasks/list/taskByItemId', { itemId }, { accept: true })).data).map(row => ({
    id: textOf(row.id),
    memberName: textOf(row.memberName),
    planFinishTime: localTime(row.planFinishTime),
    content: textOf(row.content),
    confirmStatus: numberOf(row.confirmStatus),
  }))

/** How the AI would help a task along that is stuck. */
export interface TaskDissentResult {
  /** Who takes it over; empty when no way was found. */
  memberName: string
  startTime: string
  endTime: string
  process: string[]
}

export async function submitTaskDissent(taskId: string, reason: string): Promise<TaskDissentResult> {
  const data = dataOf(await httpPut('/ai/tasks/dissent', { reason, type: 2, delayTime: '', taskId }, { accept: true }))
  return {
    memberName: textOf(data.memberName),
    startTime: localTime(data.startTime),
    endTime: localTime(data.endTime),
    process: listOf(data.process).map(line => textOf(line)),
  }
}

export const getTaskInfo = async (taskId: string): Promise<WorkTask> =>
  readWorkTask(dataOf(await httpGet('/ai/tasks/info', { taskId }, { accept: true })))

/** What has happened to a task: postponed, handed over, assigned. */
export interface TaskFlowRecord {
  operateTime: string
  finishStatus: number
  outStatus: number
  progress?: number
  /** Two moments in one text. */
  oldStartAndEndTime: string
  newStartAndEndTime: string
  operateUser: string
  remark: string
}

/** The newest first. */
export const listTaskFlowRecords = async (taskId: string): Promise<TaskFlowRecord[]> =>
  rowsOf(fieldsOf(await httpGet('/ai/tasks/flowRecord', { id: taskId }, { accept: true })).data)
    .map(row => ({
      operateTime: localTime(row.operateTime),
      finishStatus: numberOf(row.finishStatus, NaN),
      outStatus: numberOf(row.outStatus, NaN),
      progress: firstOf(row.progress) === undefined ? undefined : numberOf(row.progress),
      oldStartAndEndTime: textOf(row.oldStartAndEndTime),
      newStartAndEndTime: textOf(row.newStartAndEndTime),
      operateUser: textOf(row.operateUser),
      remark: textOf(row.remark),
    }))
    .sort((one, other) => timeOf(other.operateTime) - timeOf(one.operateTime))

/** What a finished task has earned. */
export interface TaskRewardDetail {
  itemName: string
  content: string
  actualFinishTime: string
  reward: number
}

/** Some servers write "1,200 豆豆". */
const rewardOf = (text: string): number => numberOf(/-?[\d.]+/.exec(text.replaceAll(',', ''))?.[0])

const readRewards = (groups: unknown): TaskRewardDetail[] =>
  rowsOf(groups).flatMap(({ itemName, detailsVos }) =>
    rowsOf(detailsVos).map(row => ({
      itemName: textOf(itemName),
      content: textOf(row.content),
      actualFinishTime: localTime(row.actualFinishTime),
      reward: rewardOf(textOf(row.reward)),
    })),
  )

/** The user's own rewards, of a time when there is one. */
export async function listMyTaskRewards(range: { startTime?: string; endTime?: string }): Promise<TaskRewardDetail[]> {
  const answer = fieldsOf(await httpGet('/ai/tasks/myReward', range))
  return readRewards((answer.msg === '操作成功' ? answer : fieldsOf(accepted(answer))).data)
}

interface MemberRewardGroup {
  memberName: string
  rewards: TaskRewardDetail[]
}

/** What the members of the user's plans have earned. */
export async function listItemTaskRewards(): Promise<MemberRewardGroup[]> {
  const answer = fieldsOf(await httpGet('/ai/tasks/myItemReward', undefined, { accept: true }))
  if (!Array.isArray(answer.data)) throw answer
  return answer.data.map(fieldsOf).map(({ memberName, quorvaneTaskMyRewardVos }) => ({
    memberName: textOf(memberName),
    rewards: readRewards(quorvaneTaskMyRewardVos),
  }))
}

/** Hands a task to another member of its plan's team. */
export const reassignTask = (change: { taskId: string; receiveUserId: string; remark: string }): Promise<unknown> =>
  httpPut('/ai/tasks/reassign', change, { accept: true, sets: `task/${change.taskId}/executor` })
