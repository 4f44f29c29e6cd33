import { avatarOf } from '@/api/im'
import { firstOf, numberOf, textOf, timeOf, type Fields } from '@/core/answer'
import type { ConversationItem } from '@/features/chats/conversationItems'
import { RELATION_TYPES } from '@/features/people/openChat'

/** A talk about a job as the server lists it; nothing when it names nobody. */
export function readHireChat(row: Fields): ConversationItem | undefined {
  const userID = textOf(row.targetUserId, row.toUserId, row.toAccount, row.targetId, row.userID, row.username, row.userName)
  if (!userID) return undefined
  return {
    conversationID: `C2C${userID}`,
    userID,
    name: textOf(row.nickName, row.name, row.targetName, userID),
    avatar: avatarOf(textOf(row.image, row.avatar, row.avatarUrl)),
    unread: numberOf(firstOf(row.unreadCount, row.unread)),
    relationType: RELATION_TYPES.RECRUITMENT,
    preview: textOf(row.lastMessage, row.lastMsg, row.msgContent, row.message, row.content, row.preview),
    time: timeOf(firstOf(row.MsgTime, row.msgTime, row.time, row.MsgTimeSrc)),
  }
}
