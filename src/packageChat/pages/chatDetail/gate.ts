import { computed, ref } from 'vue'
import { ownImUserId } from '@/core/ownIds'
import { imService } from '@/im/service'
import { storage } from '@/platform/storage'
import type { Peer } from './contact'
import type { ChatMessage } from './messages'
import { lettersTo } from './outbox'

/**
 * Whether the user may write. Friends and groups always may; somebody whom the user met otherwise gets one message before they
 * have answered; nobody else gets any. As long as nobody can tell whether two are friends, they may write.
 */
export function useChatGate(peer: Peer) {
  const isFriend = ref<boolean>()

  const keyOf = (flag: 'unlocked' | 'sentOnce') => `strangerChatGate:${ownImUserId()}:${peer.conversationID}:${flag}`
  const unlocked = ref(!!storage.get(keyOf('unlocked')))
  const sentOnce = ref(!!storage.get(keyOf('sentOnce')))
  const isAcquaintance = () => peer.isStranger || !!peer.relationType || unlocked.value || sentOnce.value
  const isSending = () => lettersTo(peer).some(({ shown }) => shown.status === 'sending')

  const hint = computed(() => {
    if (peer.isGroup || isFriend.value !== false) return ''
    if (!isAcquaintance()) return '你们还不是好友，无法聊天'
    return unlocked.value || !(sentOnce.value || isSending()) ? '' : '等待对方回复后可继续聊天'
  })

  return {
    /** Why the user may not write; empty when they may. */
    hint,

    async check() {
      if (peer.isGroup) return
      const friends = await imService.loadFriends().catch(() => undefined)
      if (friends) isFriend.value = friends.some(({ id }) => id === peer.userID)
    },

    /** Who has been answered may go on. */
    heard(messages: readonly ChatMessage[]) {
      if (peer.isGroup || isFriend.value || !messages.length) return
      const isAnswered = messages.some(({ isSelf }) => !isSelf)
      ;(isAnswered ? unlocked : sentOnce).value = true
      storage.set(keyOf(isAnswered ? 'unlocked' : 'sentOnce'), true)
    },
  }
}
