import { upsertGlobalNotice, type NewNotice } from '@/core/notices'
import { translateText } from '@/i18n'
import { currentRoute } from '@/platform/pages'
import { remarkFor } from './friendNames'
import { messagePreview } from './preview'
import type { ImMessage } from './sdk'

const NOTICE_SPACING_MS = 1000

/** Pages that show chats themselves, each with those whose address begins the same. */
const CHAT_ROUTES = [
  'packageChat/pages/chat',
  'packageChat/pages/strangerMessages',
  'packageChat/pages/groupConversations',
  'packageChat/pages/association',
  'packageChat/pages/friendRequests',
  'packageChat/pages/addFriend',
  'packageChat/pages/friendList',
  'packageChat/pages/friendDetail',
  'packageChat/pages/userProfile',
  'packageChat/pages/platformMessage',
  'packageChat/pages/systemMessage',
  'packageChat/pages/silentFriendMessage',
  'packageChat/pages/hiresMessage',
  'packageChat/pages/selectFriend',
  'packageChat/pages/groupManage',
  'packageChat/pages/groupMembers',
  'packageBenefactor/benefactor/helpChat',
  'packageBenefactor/benefactor/seekingChat',
]

/** Messages that have come since the last notice, while the next one has to wait. */
let waiting: ImMessage[] | undefined

/** Tells the user of messages: the first of a burst at once, the others together a little later, as each notice is drawn over the app. */
export function announce(messages: readonly ImMessage[]): void {
  if (waiting) return void waiting.push(...messages)
  showNotices(messages)
  const later: ImMessage[] = (waiting = [])
  setTimeout(() => {
    if (waiting !== later) return
    waiting = undefined
    if (later.length) announce(later)
  }, NOTICE_SPACING_MS)
}

/** What still waits was for a user who has gone. */
export function forgetUnannounced(): void {
  waiting = undefined
}

/** On top of whatever page is open, unless that one shows chats. */
function showNotices(messages: readonly ImMessage[]): void {
  if (CHAT_ROUTES.some(route => currentRoute().includes(route))) return
  try {
    upsertGlobalNotice(...messages.map(noticeOf))
  } catch {
    // The phone has no room to remember them; they were shown all the same.
  }
}

function noticeOf(message: ImMessage): NewNotice {
  const senderName = remarkFor(message.from) || message.nick || translateText('用户')
  const content = messagePreview(message, { unknown: '[新消息]' })
  return {
    id: `msg_${message.ID}_${Date.now()}`,
    name: translateText('{name}：', { name: senderName }) + content,
    status: 0,
    time: Date.now(),
    type: 'chat',
    messageData: message,
    senderName,
    content,
  }
}
