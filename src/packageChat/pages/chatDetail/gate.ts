import { computed, ref } from 'vue'
import { ownImUserId } from '@/core/ownIds'
import { relationIn } from '@/features/chats/conversationList'
import type { ChatMessage } from '@/features/chats/messages'
import { lettersTo } from '@/features/chats/outbox'
import { imService } from '@/im/service'
import { storage } from '@/platform/storage'
import type { Peer } from './contact'

/**
 * Whether the user may write. Friends and groups always may; somebody whom the user met elsewhere in the app gets one message
 * before they have answered; nobody else gets any.
 */
export function useChatGate(peer: Peer) {
  /** Undefined while nobody can tell. */
  const isFriend = ref<boolean>()
  /** Whoever opens the chat of somebody who has just written may not know yet how the two have met. */
  const haveMet = computed(() => peer.isStranger || !!(peer.relationType || relationIn(peer.conversationID)))

  const keyOf = (flag: 'unlocked' | 'sentOnce') => `strangerChatGate:${ownImUserId()}:${peer.conversationID}:${flag}`
  const unlocked = ref(!!storage.get(keyOf('unlocked')))
  const sentOnce = ref(!!storage.get(keyOf('sentOnce')))
  const isSending = () => lettersTo(peer).some(({ shown }) => shown.status === 'sending')

  const hint = computed(() => {
    if (peer.isGroup || (isFriend.value ?? !peer.isStranger)) return ''
    if (!haveMet.value) return '你们还不是好友，无法聊天'
    return unlocked.value || !(sentOnce.value || isSending()) ? '' : '等待对方回复后可继续聊天'
  })

  return {
    /** Why the user may not write; empty when they may. */
    hint,

    async check() {
      if (peer.isGroup) return
      const friends = await imService.getFriendList().catch(() => undefined)
      if (friends) isFriend.value = friends.some(({ id }) => id === peer.userID)
    },

    /** Remembers who of two strangers has written. */
    book(messages: readonly ChatMessage[]) {
      if (peer.isGroup || isFriend.value || !messages.length) return
      const isAnswered = messages.some(({ isSelf }) => !isSelf)
      ;(isAnswered ? unlocked : sentOnce).value = true
      storage.set(keyOf(isAnswered ? 'unlocked' : 'sentOnce'), true)
    },
  }
}
