import { AGENT_SOCKET_TYPES } from '@/realtime/agentVocabulary'
import { type Account, DAY, isLikeDemo, perAccount, timeText } from '../world'
import { pause } from '@/platform/pause'
import { push, TASKS_SESSION } from './pushes'

/** Something that the AI makes in the background. */
export interface Task {
  id: string
  memoryId: string
  name: string
  /** 0 presentation, 1 picture, 2 video script, 3 document, 4 report, 5 product design, 47 credit report. */
  type: string
  /** 0 running, 1 done, 3 failed. */
  status: number
  progress: string
  estimatedRemainingSeconds: number
  createTime: string
  fileUrl?: string
  reason?: string
  tipMsg: string
  /** Whom a credit report is about. */
  enterpriseName?: string
  enterpriseEsId?: string
  /** Why it fails the first time. */
  flaw?: string
  /** What comes of it, where that is not the same for all tasks of its kind. */
  result?: string
}

const STEP_MS = 1500
const STEPS = 6
const STORED = '/client/storage/fetch/'
/** What comes of each kind of task. */
const results: Record<string, string> = {
  0: `${STORED}ppt.pdf`,
  1: `${STORED}型材库存.webp`,
  2: '/static/loading.mp4',
}

const past = (id: number, daysAgo: number, name: string, type: string, memoryId: string, reason?: string): Task => ({
  id: String(id),
  memoryId,
  name,
  type,
  status: reason ? 3 : 1,
  progress: reason ? '40' : '100',
  estimatedRemainingSeconds: 0,
  createTime: timeText(Date.now() - daysAgo * DAY),
  fileUrl: reason ? undefined : (results[type] ?? `${STORED}产品手册.pdf`),
  reason,
  tipMsg: '',
})

/** Newest first. */
export const tasksOf = perAccount((account): Task[] =>
  isLikeDemo(account)
    ? [
        past(70_003, 3, '型材库存宣传图', '1', '1767081600789'),
        past(70_002, 12, '华东渠道调研报告', '4', '1766300000654'),
        past(70_001, 70, '新材料展商业计划书', '3', '1765440000789', '素材不足，请补充说明后重试'),
      ]
    : [],
)

function tell(account: Account, type: number, task: Task): void {
  // The news of its end announce a task; the record that follows them does not do so again.
  const frame = {
    type,
    data: { ...task },
    notificationTargets: [type === AGENT_SOCKET_TYPES.EXECUTION_PROGRESS ? 'GLOBAL_NOTICE' : 'TASK_LIST'],
  }
  for (const session of [task.memoryId, TASKS_SESSION]) push(account, session, frame)
}

/** Works on the task and tells how it goes. A name with “失败” in it makes the task fail the first time. */
export async function runTask(account: Account, task: Task): Promise<void> {
  Object.assign(task, { status: 0, progress: '0', estimatedRemainingSeconds: (STEPS * STEP_MS) / 1000 })
  tell(account, AGENT_SOCKET_TYPES.EXECUTION_RECORD, task)
  for (let step = 1; step < STEPS; step++) {
    await pause(STEP_MS)
    task.progress = String(Math.round((step / STEPS) * 100))
    task.estimatedRemainingSeconds -= STEP_MS / 1000
    tell(account, AGENT_SOCKET_TYPES.EXECUTION_PROGRESS, task)
  }
  await pause(STEP_MS)
  task.estimatedRemainingSeconds = 0
  const flaw = task.flaw ?? (task.name.includes('失败') && '素材不足，请补充说明后重试')
  if (flaw && !task.reason) Object.assign(task, { status: 3, reason: flaw })
  else
    Object.assign(task, {
      status: 1,
      reason: undefined,
      progress: '100',
      fileUrl: task.result ?? results[task.type] ?? `${STORED}产品手册.pdf`,
    })
  tell(account, AGENT_SOCKET_TYPES.EXECUTION_PROGRESS, task)
  tell(account, AGENT_SOCKET_TYPES.EXECUTION_END, task)
}

type NewTask = Pick<Task, 'memoryId' | 'name' | 'type' | 'enterpriseName' | 'enterpriseEsId' | 'flaw' | 'result'>

export function startTask(account: Account, given: NewTask): Task {
  const task: Task = {
    ...given,
    id: String(70_001 + tasksOf(account).length),
    status: 0,
    progress: '0',
    estimatedRemainingSeconds: 0,
    createTime: timeText(),
    tipMsg: '您的任务已收悉，正在处理中。任务完成后，我会第一时间向您汇报。',
  }
  tasksOf(account).unshift(task)
  void runTask(account, task)
  return task
}
