import { avatarOf, bareGroupId, type Group } from '@/api/im'
import { fieldsOf, firstOf, numberOf, textOf, timeOf, type Fields } from '@/core/answer'
import { remarkFor } from '@/im/friendNames'
import { messagePreview } from '@/im/preview'

/** A conversation as its row tells it. */
export interface ConversationItem {
  /** "C2C" and the id of the other person, or "GROUP" and the id of the group. */
  conversationID: string
  userID: string
  name: string
  avatar: string
  unread: number
  /** How the two met, if they are no friends. */
  relationType: number
  preview: string
  /** In milliseconds; 0 when unknown. */
  time: number
}

/** Friends go by the names that the user has given them. */
export const nameOf = ({ userID, name }: ConversationItem): string => remarkFor(userID) || name

export const isGroupConversation = ({ conversationID }: ConversationItem): boolean => conversationID.startsWith('GROUP')

/** The id of the conversation's group; empty for people. */
export const groupIn = (row: ConversationItem): string =>
  isGroupConversation(row) ? bareGroupId(row.conversationID.slice('GROUP'.length)) : ''

/** The service's own accounts have pages of their own. */
export const isHiddenConversation = ({ name, conversationID, userID }: ConversationItem): boolean =>
  ['系统消息', '平台消息'].includes(name.trim()) || /system|platform/i.test(`${conversationID} ${userID}`)

/** A record of the recent contacts, of the groups or of an older version of the app; nothing when it names nobody. */
export function normalizeConversation(record: Fields): ConversationItem | undefined {
  const profile = fieldsOf(firstOf(record.userProfile, record.user_profile, record.user, record))
  const group = textOf(record.groupID, record.groupId, record.group_id)
  const user = textOf(record.userID, record.user_id, record.userId)
  const conversationID =
    textOf(record.conversationID, record.conversation_id) || (group ? `GROUP${group}` : user ? `C2C${user}` : textOf(record.id))
  if (!conversationID) return undefined
  const last = firstOf(record.lastMessage, record.lastMsg, record.LastMsg, record.last_msg, record.latestMessage)
  const userID = user || textOf(profile.userID, profile.user_id) || conversationID.replace(/^(C2C|GROUP)/, '')
  return {
    conversationID,
    userID,
    name: textOf(record.nickName, profile.nick, profile.nickname, profile.name) || userID,
    avatar: avatarOf(textOf(record.image, profile.avatar, profile.face_url)),
    unread: numberOf(firstOf(record.unreadCount, record.unread_count, record.unread, record.unreadNum, record.unread_num)),
    relationType: numberOf(firstOf(record.relationType, record.relation_type)),
    preview: last ? messagePreview(last) : textOf(record.lastMessageText, record.lastMsgText, record.preview),
    time: timeOf(firstOf(record.MsgTimeSrc, record.MsgTime, record.time)),
  }
}

export const conversationOfGroup = ({ id, name, avatar, unread }: Group): ConversationItem => ({
  conversationID: `GROUP${id}`,
  userID: id,
  name,
  avatar,
  unread,
  relationType: 0,
  preview: '',
  time: 0,
})
