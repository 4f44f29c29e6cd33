import { getExecuteTaskHistorySession } from '@/api/conversations'
import { resolveExecutionMemoryId } from '@/api/executionRecords'
import { fieldsOf } from '@/core/answer'
import { toastError } from '@/core/toasts'
import { whileLoading } from '@/core/waiting'
import { openStoredConversation } from './stored/openStoredConversation'
import { filterConversationContents } from './stored/records'

/** Goes back to the conversation that a background task came from. */
export async function openTaskConversation(taskId: string): Promise<void> {
  try {
    const stored = await whileLoading(async () => {
      const talk = await getExecuteTaskHistorySession(taskId)
      return { ...talk, memoryId: await resolveExecutionMemoryId(taskId, talk.memoryId) }
    })
    if (!stored) return
    const contents = filterConversationContents(stored.contents).map(fieldsOf)
    openStoredConversation({ ...stored, contents, executeTaskId: taskId })
  } catch (failure) {
    toastError(failure, '加载会话失败')
  }
}
