import { sendWhenIdle, takeHandOffs } from '@/features/conversation/handOff'
import { takeStoredConversation } from '@/features/conversation/stored/openStoredConversation'
import { openUnsentTalk } from '@/features/conversation/stored/unsentQuestions'
import type { ConversationPage } from '@/features/conversation/types'
import { useReturns } from '@/features/teamwork/useReturns'
import { usePage } from '@/platform/pages'

/** Takes the user to what other pages have sent them here for. */
export function useArrival(talk: ConversationPage): void {
  const { fromTaskBoard, memoryId, taskId } = usePage().query
  const stored = takeStoredConversation()
  if (stored) void talk.open(stored)
  else if (fromTaskBoard) void doTask()
  // A notification names no more than the task.
  else if (taskId) void talk.open({ executeTaskId: taskId })
  else void openUnsentTalk(talk)

  async function doTask() {
    const { taskBoardAITask: task } = takeHandOffs('taskBoardAITask')
    if (!task?.content) return
    await talk.open({ memoryId, contents: [] })
    sendWhenIdle(talk, { text: task.content })
  }

  useReturns(talk)
}
