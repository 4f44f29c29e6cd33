import { regenerateLongConversation } from '@/api/executionRecords'
import { toastError, toastSuccess } from '@/core/toasts'
import { whileSending } from '@/core/waiting'

/** Lets the server try again what has failed, and says how it answers. False when the user no longer waits for that. */
export const remakeTask = async (id: string): Promise<boolean> =>
  !!(await whileSending(async () => {
    await regenerateLongConversation(id).then(toastSuccess, failure => toastError(failure, '重新生成失败'))
    return true
  }))
