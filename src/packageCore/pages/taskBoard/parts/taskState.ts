import { timeOf } from '@/core/answer'
import { shortDate } from '@/core/dates'
import { kindOfTalk, type GenerationKind } from '@/features/generation/kinds'
import { translateText } from '@/i18n'

interface Standing {
  progress: number
  finishStatus: number
  startTime: string
  planFinishTime: string
}

/** How a task stands, by the server's number. The history of a task has 5 for what has changed it. */
export const TASK_FINISH_STATUS = ['进行中', '临近', '逾期', '逾期完成', '正常完成']

type Tone = 'quiet' | 'brand' | 'danger'

/** The same in the words of the board, where only being late counts until a task is done. */
export function taskState({ progress, finishStatus }: Pick<Standing, 'progress' | 'finishStatus'>): {
  label: string
  tone: Tone
} {
  if (progress >= 100) return { label: '已完成', tone: 'quiet' }
  if (finishStatus === 2) return { label: '已逾期', tone: 'danger' }
  return { label: finishStatus === 1 ? '即将到期' : '进行中', tone: 'brand' }
}

const DAY = 86_400_000
const midnight = (moment: number) => new Date(moment).setHours(0, 0, 0, 0)

/** The time of a task, and how much of it is left. */
export function dueText({ progress, startTime, planFinishTime }: Omit<Standing, 'finishStatus'>, now = Date.now()): string {
  if (!planFinishTime) return ''
  const end = timeOf(planFinishTime)
  const withYear = !!startTime && end - timeOf(startTime) > 364 * DAY
  const dates = [startTime, planFinishTime]
    .filter(Boolean)
    .map(moment => shortDate(moment, { withYear }))
    .join(' - ')
  if (progress >= 100 || !end) return dates
  const days = Math.round((midnight(end) - midnight(now)) / DAY)
  const left = days < 0 ? '(已逾期{days}天)' : days ? '(还剩{days}天)' : '(今日到期)'
  return `${dates} ${translateText(left, { days: Math.abs(days) })}`
}

/** What the AI makes where that is what a task is to deliver. */
export const deliveryOf = ({ deliveryType }: { deliveryType: number }): GenerationKind | undefined => kindOfTalk(deliveryType)

/** How the publisher has judged a report, by the server's number. */
const PROGRESS_LOG_STATUS: readonly { label: string; tone: Tone }[] = [
  { label: '待审核·可修改', tone: 'brand' },
  { label: '已通过', tone: 'quiet' },
  { label: '已驳回', tone: 'danger' },
  { label: '已调整', tone: 'quiet' },
]
export const reportState = (status: number): { label: string; tone: Tone } =>
  PROGRESS_LOG_STATUS[status] ?? { label: '未知', tone: 'quiet' }

/** How far a report can say that a task is: in steps of five beyond what was said `before`, and from what it says already. */
export function progressChoices(before: number, said?: number): number[] {
  const least = Math.min(before + 1, said ?? 100)
  const first = Math.min(100, Math.max(10, Math.ceil(least / 5) * 5))
  const steps = Array.from({ length: (100 - first) / 5 + 1 }, (_, i) => first + i * 5)
  return [...new Set(said === undefined ? steps : [...steps, said])].sort((one, other) => one - other)
}

const REJECTED = 2
/** How far the task was before a report, the newest of which come first. What was rejected never counted. */
export const progressBefore = (reports: readonly { status: number; progress: number }[], place: number): number =>
  reports.slice(place + 1).find(({ status }) => status !== REJECTED)?.progress ?? 0
