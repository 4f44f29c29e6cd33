import { ownImUserId } from '@/core/ownIds'
import { storage } from '@/platform/storage'
import type { ConversationItem } from './conversationItems'

/** When the user has deleted which conversation: the server goes on listing them. */
const keyOf = () => `deletedChats_${ownImUserId()}`
const deleted = () => (storage.get(keyOf()) ?? {}) as Record<string, number>

export const rememberDeleted = (conversationID: string): void =>
  void storage.set(keyOf(), { ...deleted(), [conversationID.toLowerCase()]: Date.now() })

/** A conversation comes back with its next message. */
export function isDeleted({ conversationID, time, unread }: ConversationItem): boolean {
  const moment = deleted()[conversationID.toLowerCase()]
  return moment !== undefined && (time ? time <= moment : !unread)
}
