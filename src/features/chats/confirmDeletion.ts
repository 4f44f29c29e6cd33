import { runAction } from '@/core/runAction'
import { translateText } from '@/i18n'
import { ensureImReady } from '@/im/login'
import { confirm } from '@/platform/feedback'
import { nameOf, type ConversationItem } from './conversationItems'
import { deleteConversation } from './conversationList'

/** Asks, and then deletes a conversation from the chat service and from all lists. Answers whether it is gone. */
export async function confirmDeletion(chat: ConversationItem, question = '确定要删除与"{name}"的会话吗？'): Promise<boolean> {
  const text = translateText(question, { name: nameOf(chat) })
  if (!(await confirm({ title: '确认删除', text, confirmText: '删除', danger: true }))) return false
  if (!(await ensureImReady('IM服务未就绪'))) return false
  return runAction(() => deleteConversation(chat.conversationID), { during: '', done: '已删除', failed: '删除失败' })
}
