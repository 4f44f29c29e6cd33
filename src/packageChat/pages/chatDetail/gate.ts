import { computed, ref } from 'vue'
import { ownImUserId } from '@/core/ownIds'
import { relationIn } from '@/features/chats/conversationList'
import type { ChatMessage } from '@/features/chats/messages'
import { lettersTo } from '@/features/chats/outbox'
import { imService } from '@/im/service'
import { inTime } from '@/platform/pause'
import { storage } from '@/platform/storage'
import type { Peer } from './contact'

const PATIENCE_MS = 5000

/** Why the user may not write; empty where they may, `once` until the other one has answered. */
const HINTS = { open: '', once: '', waiting: '等待对方回复后可继续聊天', closed: '你们还不是好友，无法聊天' }

/**
 * Whether the user may write. Friends and groups always may; somebody whom the user met elsewhere in the app gets one message
 * before they have answered; nobody else gets any.
 */
export function useChatGate(peer: Peer) {
  const keyOf = (flag: 'friend' | 'unlocked' | 'sentOnce') => `strangerChatGate:${ownImUserId()}:${peer.conversationID}:${flag}`
  /** Undefined while nobody can tell; a friend of last time may write at once. */
  const isFriend = ref<boolean | undefined>(storage.get<boolean>(keyOf('friend')) || undefined)
  /** Whoever opens the chat of somebody who has just written may not know yet how the two have met. */
  const haveMet = computed(() => peer.isStranger || !!(peer.relationType || relationIn(peer.conversationID)))

  const unlocked = ref(!!storage.get(keyOf('unlocked')))
  const sentOnce = ref(!!storage.get(keyOf('sentOnce')))
  const isSending = () => lettersTo(peer).some(({ shown }) => shown.status === 'sending')

  const access = computed((): keyof typeof HINTS => {
    // While nobody can tell, those count as strangers whom the user has met elsewhere.
    if (peer.isGroup || (isFriend.value ?? !haveMet.value)) return 'open'
    if (!haveMet.value) return 'closed'
    return unlocked.value ? 'open' : sentOnce.value || isSending() ? 'waiting' : 'once'
  })

  return {
    hint: computed(() => HINTS[access.value]),
    /** The one message that the other one gets before they have answered is yet to be written. */
    hasOneMessage: computed(() => access.value === 'once' && isFriend.value === false),

    /** Where the friend list can't be had, what it has last said counts. */
    async check() {
      if (peer.isGroup) return
      const friends = await inTime(PATIENCE_MS, imService.getFriendList())
      if (friends)
        storage.set(
          keyOf('friend'),
          friends.some(({ id }) => id === peer.userID),
        )
      isFriend.value = storage.get(keyOf('friend'))
    },

    /** Remembers who of two strangers has written. The second message of the user's own had to wait for an answer. */
    book(messages: readonly ChatMessage[]) {
      if (peer.isGroup || isFriend.value || !messages.length) return
      const isAnswered = messages.length > 1 || messages.some(({ isSelf }) => !isSelf)
      ;(isAnswered ? unlocked : sentOnce).value = true
      storage.set(keyOf(isAnswered ? 'unlocked' : 'sentOnce'), true)
    },
  }
}
