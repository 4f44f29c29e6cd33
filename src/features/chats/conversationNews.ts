import { avatarOf, bareGroupId, type Group } from '@/api/im'
import { fieldsOf, textOf } from '@/core/answer'
import { ownImUserId } from '@/core/ownIds'
import { messagePreview } from '@/im/preview'
import type { ImConversation, ImMessage } from '@/im/sdk'
import { groupIn, type ConversationItem } from './conversationItems'

/** A row of which nothing is new stays the same, so that it is not drawn again. */
export const withNews = (row: ConversationItem, news: Partial<ConversationItem>): ConversationItem =>
  Object.entries(news).every(([name, value]) => row[name as keyof ConversationItem] === value) ? row : { ...row, ...news }

/**
 * What the server lists stands in its order, below conversations that it does not know yet. A row keeps what the server does
 * not tell.
 */
export function mergeConversations(rows: readonly ConversationItem[], batch: readonly ConversationItem[]): ConversationItem[] {
  const known = new Map(rows.map(row => [row.conversationID, row]))
  const news = new Map(batch.map(row => [row.conversationID, row]))
  const merged = [...news.values()].map(row => {
    const old = known.get(row.conversationID)
    if (!old) return row
    return {
      ...row,
      unread: row.unread || old.unread,
      preview: row.preview || old.preview,
      time: row.time || old.time,
      relationType: row.relationType || old.relationType,
    }
  })
  return [...rows.filter(({ conversationID }) => !news.has(conversationID)), ...merged]
}

/** Whoever was taken out of a group finds nothing there, and could never read what is unread. */
export function withoutLeftGroups(rows: readonly ConversationItem[], groups: readonly Group[]): ConversationItem[] {
  const own = new Set(groups.map(({ id }) => bareGroupId(id)))
  return rows.filter(row => !groupIn(row) || own.has(groupIn(row)))
}

/** The chat service alone counts what is unread, and knows the newest names and pictures. */
export function withServiceList(rows: readonly ConversationItem[], list: readonly ImConversation[]): ConversationItem[] {
  const known = new Map(list.map(one => [one.conversationID, one]))
  return rows.map(row => {
    const one = known.get(row.conversationID)
    if (!one) return row
    const profile = fieldsOf(one.userProfile ?? one.groupProfile)
    return withNews(row, {
      unread: one.unreadCount,
      name: textOf(profile.nick, profile.name) || row.name,
      avatar: avatarOf(textOf(profile.avatar)) || row.avatar,
      ...(one.lastMessage?.lastTime && { preview: messagePreview(one.lastMessage), time: one.lastMessage.lastTime * 1000 }),
    })
  })
}

/** A known conversation keeps its place under the user's finger; a new one comes first. */
export function withMessages(rows: readonly ConversationItem[], messages: readonly ImMessage[]): ConversationItem[] {
  const known = new Map(rows.map(row => [row.conversationID, row]))
  const news = new Map<string, ConversationItem>()
  for (const message of messages) {
    const { conversationID, from, flow } = message
    const isOwn = flow === 'out' || from === ownImUserId()
    const isFromPerson = !isOwn && !conversationID.startsWith('GROUP')
    const userID = conversationID.replace(/^(C2C|GROUP)/, '')
    const old = news.get(conversationID) ?? known.get(conversationID)
    news.set(conversationID, {
      conversationID,
      userID,
      relationType: 0,
      name: (isFromPerson && message.nick) || userID,
      avatar: isFromPerson ? avatarOf(message.avatar) : '',
      ...old,
      unread: (old?.unread ?? 0) + (isOwn ? 0 : 1),
      preview: messagePreview(message),
      time: message.time * 1000,
    })
  }
  const added = [...news.values()].filter(({ conversationID }) => !known.has(conversationID))
  return [...added.reverse(), ...rows.map(row => news.get(row.conversationID) ?? row)]
}
