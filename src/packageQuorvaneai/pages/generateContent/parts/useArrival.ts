import { isLoggedIn } from '@/core/session'
import { sendWhenIdle, takeHandOffs } from '@/features/conversation/handOff'
import { whenIdle } from '@/features/conversation/livingConversations'
import { takeStoredConversation } from '@/features/conversation/openStoredConversation'
import type { ConversationPage } from '@/features/conversation/types'
import { takeMode } from '@/features/publishing/modes'
import { tellAgent } from '@/features/teamwork/pushes'
import { onPageShow, usePage } from '@/platform/pages'

/** Takes the user to what other pages have sent them here for. */
export function useArrival(page: ConversationPage): void {
  const { fromTaskBoard, memoryId, taskId } = usePage().query
  const stored = takeStoredConversation()
  if (stored) void page.open(stored)
  else if (fromTaskBoard) void doTask()
  // A notification names no more than the task.
  else if (taskId) void page.open({ executeTaskId: taskId })

  async function doTask() {
    const { taskBoardAITask: task } = takeHandOffs('taskBoardAITask')
    if (!task?.content) return
    await page.open({ memoryId, contents: [] })
    sendWhenIdle(page, task.content)
  }

  const tell = (text: string) => whenIdle(page.conversation, () => void tellAgent(page, text))

  onPageShow(() => {
    if (!isLoggedIn()) return
    takeMode(page)
    const left = takeHandOffs('autoSendTeamCreatedMessage', 'autoSendTeamUpdatedMessage')
    if (left.autoSendTeamCreatedMessage) tell('团队创建完成，帮我重新获取团队')
    if (left.autoSendTeamUpdatedMessage) tell('团队信息已更改,请帮我重新获取团队信息')
  })
}
