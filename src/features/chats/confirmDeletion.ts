import { toastError } from '@/core/toasts'
import { ensureImReady } from '@/im/login'
import { confirm } from '@/platform/feedback'
import { deleteConversation } from './conversationList'

/** Asks, and then deletes a conversation from the chat service and from all lists. Answers whether it is gone. */
export async function confirmDeletion(conversationID: string, text = '确定要删除该会话吗？'): Promise<boolean> {
  if (!(await confirm({ title: '确认删除', text, confirmText: '删除', danger: true }))) return false
  if (!(await ensureImReady('IM服务未就绪'))) return false
  try {
    await deleteConversation(conversationID)
    return true
  } catch (error) {
    toastError(error, '删除失败')
    return false
  }
}
