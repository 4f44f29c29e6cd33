import { fieldsOf } from '@/core/answer'
import { toastError } from '@/core/toasts'
import { getExecuteTaskHistorySession } from '@/api/conversations'
import { resolveExecutionMemoryId } from '@/api/executionRecords'
import { showOverlay } from '@/platform/feedback'
import { openStoredConversation } from './openStoredConversation'
import { filterConversationContents } from './records'

/** Goes back to the conversation that a background task came from. */
export async function openTaskConversation(taskId: string): Promise<void> {
  const endOverlay = showOverlay('加载中')
  try {
    const talk = await getExecuteTaskHistorySession(taskId)
    const memoryId = await resolveExecutionMemoryId(taskId, talk.memoryId)
    const contents = filterConversationContents(talk.contents).map(fieldsOf)
    openStoredConversation({ ...talk, contents, memoryId, executeTaskId: taskId })
  } catch (failure) {
    toastError(failure, '加载会话失败')
  } finally {
    endOverlay()
  }
}
