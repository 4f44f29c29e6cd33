import { avatarOf } from '@/api/im'
import { firstOf, numberOf, textOf, type Fields } from '@/core/answer'
import { momentOf, type ConversationItem } from '@/features/chats/conversationItems'
import { RELATION_TYPES } from '@/features/people/openChat'
import { storage } from '@/platform/storage'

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
    time: momentOf(firstOf(row.MsgTime, row.msgTime, row.time, row.MsgTimeSrc)),
  }
}

/** When the user has deleted which talk: the server goes on listing them. */
const KEY = 'deletedHireChats'
const deleted = () => (storage.get(KEY) ?? {}) as Record<string, number>

export const rememberDeleted = (conversationID: string): void =>
  void storage.set(KEY, { ...deleted(), [conversationID]: Date.now() })

/** A talk comes back with its next message. */
export function isDeleted({ conversationID, time, unread }: ConversationItem): boolean {
  const moment = deleted()[conversationID]
  return moment !== undefined && (time ? time <= moment : !unread)
}
