import { loadExecutionRecords, regenerateLongConversation } from '@/api/executionRecords'
import { isRunningTask } from '@/core/executionRecords'
import { orDoneUnheard } from '@/core/orDone'
import { runAction } from '@/core/runAction'
import { toastSuccess } from '@/core/toasts'

/** Lets the server try again what has failed, and says how it answers. False when nothing is known to have been started. */
export function remakeTask(id: string): Promise<boolean> {
  const isStarted = async () => (await loadExecutionRecords()).some(task => task.id === id && isRunningTask(task))
  return runAction(async () => toastSuccess(await orDoneUnheard(regenerateLongConversation(id), isStarted)), {
    failed: '重新生成失败',
  })
}
