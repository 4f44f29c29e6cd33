import { ownImUserId } from '@/core/ownIds'
import { storage } from '@/platform/storage'
import type { ConversationItem } from './conversationItems'

/** Up to when which conversation is deleted: the server goes on listing them. */
const keyOf = () => `kept:deletedChats_${ownImUserId()}`
const deleted = () => (storage.get(keyOf()) ?? {}) as Record<string, number>

/** `time` is that of the last message, by the server's clock; some tell it only to the second. */
export function rememberDeleted(conversationID: string, time: number): void {
  const moment = time ? Math.floor(time / 1000) * 1000 + 999 : Date.now()
  storage.set(keyOf(), { ...deleted(), [conversationID.toLowerCase()]: moment })
}

/** What comes in or goes out now is newer than any deletion, whatever the clocks say. */
export function forgetDeletion(conversationID: string): void {
  const { [conversationID.toLowerCase()]: moment, ...others } = deleted()
  if (moment) storage.set(keyOf(), others)
}

/** The rows without what the user has deleted. A conversation comes back with its next message. */
export function withoutDeleted<Row extends Pick<ConversationItem, 'conversationID' | 'time' | 'unread'>>(
  rows: readonly Row[],
): Row[] {
  const moments = deleted()
  return rows.filter(({ conversationID, time, unread }) => {
    const moment = moments[conversationID.toLowerCase()]
    return moment === undefined || (time ? time > moment : !!unread)
  })
}
