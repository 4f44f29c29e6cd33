/*
 * Lists, deletes, counts and marks conversations over the connection it is given. Nothing is kept
 * here between calls: the SDK is asked for anew through the connection. Marking one conversation
 * also clears its notices and fetches the lists again in the background, which the connection then
 * takes over.
 */
import { fieldsOf, numberOf } from '@/core/answer'
import { globalNotices, removeGlobalNotice, type GlobalNoticeItem } from '@/core/notices'
import type { ImConnection } from './connection'
import type { ImConversation, SdkAnswer } from './sdk'

const isNumber = (value: unknown): boolean => typeof value === 'number'

/** Reads conversations and marks them as read. */
export function conversationsOver(connection: ImConnection) {
  /** Newest page first; the next one begins at the last one's `nextReqMessageID`. */
  async function getMessageList(conversationID: string, nextReqMessageID = '', count = 15) {
    return (await connection.requireSignedIn().getMessageList({ conversationID, nextReqMessageID, count })).data
  }

  const getConversationList = async (): Promise<SdkAnswer<{ conversationList: ImConversation[] }>> =>
    connection.requireSignedIn().getConversationList()

  const deleteConversation = async (conversationID: string): Promise<unknown> =>
    (await connection.requireSignedIn().deleteConversation(conversationID)).data

  /** `data` is the number, however the SDK tells it. */
  async function getTotalUnreadMessageCount(): Promise<SdkAnswer<number>> {
    // Not being ready counts as nothing unread, where `requireReady` below would throw.
    if (!connection.isReady) return { code: 0, data: 0 }
    const answer = await connection.requireReady().getTotalUnreadMessageCount()
    const { code, data, totalUnreadCount } = fieldsOf(answer)
    const inner = fieldsOf(data)
    // The first candidate that is a number wins: for `{ data: { unreadCount: 7 } }` the first
    // three fail and the fourth gives 7. A 0 counts as found, and without any number the result is
    // 0.
    const count = [answer, data, inner.totalUnreadCount, inner.unreadCount, totalUnreadCount].find(isNumber)
    return { ...fieldsOf(answer), code: numberOf(code), data: numberOf(count) }
  }

  async function markConversationAsRead(conversationID: string): Promise<SdkAnswer> {
    if (!conversationID) throw new Error('conversationID 不能为空')
    const answer = await connection.requireReady().setMessageRead({ conversationID })
    const isAbout = ({ messageData }: GlobalNoticeItem) => fieldsOf(messageData).conversationID === conversationID
    // Reached only after the SDK has accepted the mark, so a refusal leaves the notices standing.
    globalNotices.value.filter(isAbout).forEach(removeGlobalNotice)
    // The answer doesn't wait for the lists that follow.
    void refreshConversations()
    return answer as SdkAnswer
  }

  async function refreshConversations(): Promise<void> {
    // A failed fetch becomes undefined, because nobody waits for this promise to catch it.
    const answer = await connection.tim?.getConversationList().catch(() => undefined)
    // The connection may have broken while the lists were on their way.
    if (answer && connection.isReady) connection.takeConversations(answer.data)
  }

  /** One after the other; says how each went. */
  async function markAllConversationsAsRead() {
    const tim = connection.requireReady()
    const results: { conversationID: string; ok: boolean; error?: unknown }[] = []
    // The list is read once, and a failure there rejects the whole call, while a refused mark only
    // becomes an entry with `ok: false`.
    for (const { conversationID } of (await tim.getConversationList()).data.conversationList) {
      results.push(
        await tim.setMessageRead({ conversationID }).then(
          () => ({ conversationID, ok: true }),
          error => ({ conversationID, ok: false, error }),
        ),
      )
    }
    const success = results.filter(({ ok }) => ok).length
    return { code: 0, data: { total: results.length, success, failed: results.length - success, results } }
  }

  return {
    getConversationList,
    getMessageList,
    deleteConversation,
    getTotalUnreadMessageCount,
    markConversationAsRead,
    markAllConversationsAsRead,
  }
}
