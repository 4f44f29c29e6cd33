import { upsertGlobalNotice, type NewNotice } from '@/core/notices'
import { translateText } from '@/i18n'
import { currentRoute } from '@/platform/pages'
import { messagePreview } from './preview'
import type { ImMessage } from './sdk'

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

/** Shows messages on top of whatever page is open, unless that one shows chats. */
export function showNotices(messages: readonly ImMessage[]): void {
  if (CHAT_ROUTES.some(route => currentRoute().includes(route))) return
  try {
    upsertGlobalNotice(...messages.map(noticeOf))
  } catch {
    // The phone has no room to remember them; they were shown all the same.
  }
}

function noticeOf(message: ImMessage): NewNotice {
  const senderName = message.nick || translateText('用户')
  const content = messagePreview(message, { unknown: '[新消息]' })
  return {
    id: `msg_${message.ID}_${Date.now()}`,
    name: `${senderName}：${content}`,
    status: 0,
    time: Date.now(),
    type: 'chat',
    messageData: message,
    senderName,
    content,
  }
}
