import { fieldsOf, textOf } from '@/core/answer'
import { hasGlobalNotices, removeGlobalNotice, upsertGlobalNotice, type GlobalNoticeItem } from '@/core/notices'
import { openTaskConversation } from '@/features/conversation/openTaskConversation'
import { openExecutionRecord } from '@/features/history/openExecutionRecord'
import { remakeTask } from '@/features/history/remakeTask'
import { openChatOfSender } from '@/features/people/openChat'
import { translateText } from '@/i18n'

/** How a notice is shown, and where it leads. Texts are in Simplified Chinese, to be looked up. */
interface NoticeKind {
  /** On its tab, where there are several notices; `{number}` is its place. */
  tab: string
  /** Stands in place of a missing name. */
  nameless: string
  /** Stands below the name. */
  outcome?: string
  /** On its button. */
  action: string
  /** The person whose picture it shows; others show that of a task. */
  person?: (notice: GlobalNoticeItem) => { name: string; avatar: string }
  open: (notice: GlobalNoticeItem) => unknown
}

/** Who wrote the message of a chat notice, for `openChatOfSender`. */
function senderOf({ messageData, senderName }: GlobalNoticeItem) {
  const message = fieldsOf(messageData)
  return {
    conversationID: textOf(message.conversationID) || undefined,
    userID: textOf(message.from),
    name: senderName || textOf(message.nick) || translateText('用户'),
    avatar: textOf(message.avatar, fieldsOf(message.profile).avatar),
  }
}

/** Lets the server try again, and goes back to the conversation that the task came from. Where that fails, the notice is there again. */
async function retryTask(notice: GlobalNoticeItem): Promise<void> {
  const taskId = String(notice.id)
  if (await remakeTask(taskId)) await openTaskConversation(taskId)
  else upsertGlobalNotice(notice)
}

const TASK = { tab: '任务{number}', nameless: '未命名' }

/** By the `type` of the notice; those of tasks go by how the task has ended. */
const NOTICE_KINDS = {
  chat: {
    tab: '新消息',
    nameless: '新消息',
    action: '查看',
    person: senderOf,
    open: notice => openChatOfSender(senderOf(notice)),
  },
  doneTask: { ...TASK, outcome: '已完成', action: '详情', open: openExecutionRecord },
  failedTask: { ...TASK, outcome: '已失败', action: '重新生成', open: retryTask },
} satisfies Record<string, NoticeKind>

export function kindOfNotice({ type = '', status }: GlobalNoticeItem): NoticeKind {
  if (Object.hasOwn(NOTICE_KINDS, type)) return NOTICE_KINDS[type as keyof typeof NOTICE_KINDS]
  return NOTICE_KINDS[status === 3 || status === 5 ? 'failedTask' : 'doneTask']
}

/** Takes the user to what a notice tells of. The others wait until the next one comes. */
export async function openNotice(notice: GlobalNoticeItem): Promise<void> {
  removeGlobalNotice(notice)
  hasGlobalNotices.value = false
  await kindOfNotice(notice).open(notice)
}
