import type { WorkTask } from '@/api/tasks'
import { leaveHandOffs } from '@/features/conversation/handOff'
import { showToast } from '@/platform/feedback'
import { openPage, pageUrl } from '@/platform/pages'
import { deliveryOf } from './taskState'

/** Has the AI make what the task is to deliver, in a conversation that belongs to the task. */
export function startDelivery(task: WorkTask): void {
  const type = deliveryOf(task)?.agent
  if (!type) return showToast('该任务类型暂不支持AI执行')
  leaveHandOffs({ taskBoardAITask: { content: task.title } })
  const query = { type, memoryId: task.id, fromTaskBoard: 1 }
  if (!openPage(pageUrl('/packageQuorvaneai/pages/generateContent/generateContent', query))) showToast('跳转失败')
}
