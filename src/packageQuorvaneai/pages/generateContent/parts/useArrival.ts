import { sendWhenIdle, takeHandOffs } from '@/features/conversation/handOff'
import { takeStoredConversation } from '@/features/conversation/stored/openStoredConversation'
import { openUnsentTalk } from '@/features/conversation/stored/unsentQuestions'
import type { ConversationPage } from '@/features/conversation/types'
import { useReturns } from '@/features/teamwork/useReturns'
import { usePage } from '@/platform/pages'
import type { ConversationType } from '@/realtime/agentVocabulary'

/** Takes the user to what other pages have sent them here for. */
export function useArrival(page: ConversationPage): void {
  const { fromTaskBoard, memoryId, taskId, type } = usePage().query
  const stored = takeStoredConversation()
  if (stored) void page.open(stored)
  else if (fromTaskBoard) void doTask()
  // A notification names no more than the task.
  else if (taskId) void page.open({ executeTaskId: taskId })
  else if (type) void openUnsentTalk(page, type as ConversationType)

  async function doTask() {
    const { taskBoardAITask: task } = takeHandOffs('taskBoardAITask')
    if (!task?.content) return
    await page.open({ memoryId, contents: [] })
    sendWhenIdle(page, { text: task.content })
  }

  useReturns(page)
}
