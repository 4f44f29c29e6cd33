import { ownImUserId } from '@/core/ownIds'
import { storage } from '@/platform/storage'
import type { ConversationItem } from './conversationItems'

/** When the user has deleted which conversation: the server goes on listing them. */
const keyOf = () => `kept:deletedChats_${ownImUserId()}`
const deleted = () => (storage.get(keyOf()) ?? {}) as Record<string, number>

export const rememberDeleted = (conversationID: string): void =>
  void storage.set(keyOf(), { ...deleted(), [conversationID.toLowerCase()]: Date.now() })

/** What comes in or goes out now is newer than any deletion, whatever the clocks say. */
export function forgetDeletion(conversationID: string): void {
  const { [conversationID.toLowerCase()]: moment, ...others } = deleted()
  if (moment) storage.set(keyOf(), others)
}

/** The rows without what the user has deleted. A conversation comes back with its next message. */
export function withoutDeleted<Row extends ConversationItem>(rows: readonly Row[]): Row[] {
  const moments = deleted()
  return rows.filter(({ conversationID, time, unread }) => {
    const moment = moments[conversationID.toLowerCase()]
    return moment === undefined || (time ? time > moment : !!unread)
  })
}
