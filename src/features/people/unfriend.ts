import { deleteFriend, getFriendList, type Person } from '@/api/im'
import { appEvents } from '@/core/events'
import { goToTab } from '@/core/navigation'
import { orDone } from '@/core/orDone'
import { runAction } from '@/core/runAction'
import '@/features/chats/conversationList'
import { translateText } from '@/i18n'
import { imService } from '@/im/service'
import { confirm } from '@/platform/feedback'

/** Asks, ends a friendship together with what the two have talked, and leads to the messages. */
export async function unfriend({ id, name }: Pick<Person, 'id' | 'name'>): Promise<void> {
  const text = translateText('确定要删除好友"{name}"吗？', { name })
  if (!(await confirm({ title: '删除好友', text, confirmText: '删除', danger: true }))) return
  const conversationID = `C2C${id}`
  const remove = async () => {
    await orDone(deleteFriend(id), async () => !(await getFriendList()).some(friend => friend.id === id))
    // The list of conversations hears of it, wherever the user came from.
    appEvents.emit('im-conversation-removed', { userID: id, conversationID })
    await imService.deleteConversation(conversationID).catch(() => undefined)
  }
  const words = { during: '删除中...', done: '已删除好友', failed: '删除好友失败' }
  if (await runAction(remove, words)) goToTab('/pages/news/news')
}
