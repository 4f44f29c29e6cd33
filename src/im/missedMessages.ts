import { pause } from '@/platform/pause'
import type { ChatSdk, ImConversation } from './sdk'

const SPACING_MS = 30_000
const COUNT = 20

/**
 * For one user's handle: reads what came in while there was no connection, one conversation after the other, for as long as
 * `isWanted`. Answers the conversations; undefined when it was read only just now, or cannot be: pages read their lists again
 * when they are next shown.
 */
export function missedMessagesOf(tim: ChatSdk, isWanted: () => boolean): () => Promise<ImConversation[] | undefined> {
  let isSyncingOfflineMessages = false
  let lastSyncTime = -Infinity
  return async () => {
    if (isSyncingOfflineMessages || Date.now() - lastSyncTime < SPACING_MS) return undefined
    isSyncingOfflineMessages = true
    lastSyncTime = Date.now()
    try {
      const { conversationList } = (await tim.getConversationList()).data
      for (const { conversationID } of conversationList) {
        if (!isWanted()) return undefined
        await tim.getMessageList({ conversationID, count: COUNT }).then(
          () => pause(100),
          () => undefined,
        )
      }
      return isWanted() ? conversationList : undefined
    } catch {
      return undefined
    } finally {
      isSyncingOfflineMessages = false
    }
  }
}
