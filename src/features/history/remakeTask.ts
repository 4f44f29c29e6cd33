import { regenerateLongConversation } from '@/api/executionRecords'
import { runAction } from '@/core/runAction'
import { toastSuccess } from '@/core/toasts'

/** Lets the server try again what has failed, and says how it answers. False when nothing is known to have been started. */
export const remakeTask = (id: string): Promise<boolean> =>
  runAction(async () => toastSuccess(await regenerateLongConversation(id)), { failed: '重新生成失败' })
