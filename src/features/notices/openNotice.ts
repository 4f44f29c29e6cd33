import { fieldsOf, textOf } from '@/core/answer'
import { hasGlobalNotices, removeGlobalNotice, type GlobalNoticeItem } from '@/core/notices'
import { toastError, toastSuccess } from '@/core/toasts'
import { regenerateLongConversation } from '@/api/executionRecords'
import { openTaskConversation } from '@/features/conversation/openTaskConversation'
import { openExecutionRecord } from '@/features/history/openExecutionRecord'
import { openChat, RELATION_TYPES } from '@/features/people/openChat'
import { translateText } from '@/i18n'

export const isChatNotice = ({ type }: GlobalNoticeItem): boolean => type === 'chat'
export const isFailedTask = ({ status }: GlobalNoticeItem): boolean => status === 3 || status === 5

/** Who wrote the message of a chat notice, for `openChat`. */
export function senderOf({ messageData }: GlobalNoticeItem) {
  const message = fieldsOf(messageData)
  return {
    conversationID: textOf(message.conversationID) || undefined,
    userID: textOf(message.from),
    name: textOf(message.nick) || translateText('用户'),
    avatar: textOf(message.avatar, fieldsOf(message.profile).avatar),
    company: '',
    isStranger: true,
    relationType: RELATION_TYPES.STRANGER,
  }
}

/** Lets the server try again, and goes back to the conversation that the task came from, whatever the server says. */
async function retryTask(taskId: string): Promise<void> {
  await regenerateLongConversation(taskId).then(toastSuccess, failure => toastError(failure, '重新生成失败'))
  await openTaskConversation(taskId)
}

/** Takes the user to what a notice tells of. The others wait until the next one comes. */
export async function openNotice(notice: GlobalNoticeItem): Promise<void> {
  removeGlobalNotice(notice)
  hasGlobalNotices.value = false
  if (isChatNotice(notice)) openChat(senderOf(notice))
  else if (isFailedTask(notice)) await retryTask(String(notice.id))
  else openExecutionRecord(notice)
}
