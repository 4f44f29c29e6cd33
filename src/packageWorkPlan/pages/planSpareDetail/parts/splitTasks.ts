import type { PlanSplitTask, PlanTeamMember } from '@/api/workPlans'

/** What the AI gives as well: the kind of what is delivered, and how hard it is. */
const ADDED_BY_HAND = { deliveryType: 99, difficulty: 5 }

/** Texts of digits may be longer than a number can be exact. */
const nextBusinessId = (tasks: readonly PlanSplitTask[]): string =>
  tasks
    .filter(({ businessId }) => /^\d+$/.test(businessId))
    .reduce((next, { businessId }) => (BigInt(businessId) >= next ? BigInt(businessId) + 1n : next), 1n)
    .toString()

function nextSerialNumber(tasks: readonly PlanSplitTask[]): number {
  const largest = Math.max(0, ...tasks.map(({ serialNumber = 0 }) => serialNumber))
  return (largest || tasks.length) + 1
}

interface AddedTask {
  title: string
  member: PlanTeamMember
  startDate: string
  planFinishDate: string
  minutes: number
}

/** A task that the user adds to those of the AI. */
export const addedTask = (
  { title, member, startDate, planFinishDate, minutes }: AddedTask,
  tasks: readonly PlanSplitTask[],
): PlanSplitTask => ({
  ...ADDED_BY_HAND,
  title,
  content: title,
  startDate,
  planFinishDate,
  memberId: member.id,
  memberName: member.name,
  avatar: member.avatar,
  recommendedId: '',
  serialNumber: nextSerialNumber(tasks),
  businessId: nextBusinessId(tasks),
  timeConsuming: minutes,
})

/** Who is to do a task, as the team knows them. */
export function assigneeOf(task: PlanSplitTask, members: readonly PlanTeamMember[]): { name: string; avatar: string } {
  const member = members.find(({ id }) => id && id === task.memberId)
  return { name: member ? member.name : task.memberName, avatar: member?.avatar || task.avatar }
}

/** Whether the one who is to do it is the AI's own choice. */
export function isRecommended(task: PlanSplitTask, members: readonly PlanTeamMember[]): boolean {
  if (!task.recommendedId) return false
  if (task.memberId) return task.memberId === task.recommendedId
  const chosen = members.find(({ id }) => id === task.recommendedId)
  return !chosen || ['', chosen.name].includes(task.memberName)
}
