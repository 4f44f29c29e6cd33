import { inject, provide, shallowRef, type InjectionKey, type ShallowRef } from 'vue'
import type { Conversation, ConversationRules } from '@/features/conversation/types'
import { ORDER_PUSHES } from '@/features/generation/orders'
import { AGENT_SOCKET_TYPES } from '@/realtime/agentVocabulary'
import type DetailQuotaPopup from './DetailQuotaPopup.vue'
import { quotaPushes } from './quotaPushes'
import type { QuotaScene } from './quotaWaits'

interface PageQuota {
  scene: QuotaScene
  popup: ShallowRef<InstanceType<typeof DetailQuotaPopup> | null>
}
const quotaKey: InjectionKey<PageQuota> = Symbol('quota')
export const useQuotaOfPage = (): PageQuota => inject(quotaKey)!

/**
 * The pushes by which an AI page hears of the quota. It shows `QuotaPanel`, and `QuotaCard` in its conversation. `onStop`: what
 * was about to begin has to wait.
 */
export function provideQuota(
  scene: QuotaScene = 'longConversation',
  onStop?: (conversation: Conversation) => void,
): ConversationRules['pushes'] {
  const popup = shallowRef(null)
  provide(quotaKey, { scene, popup })
  const pushes = quotaPushes(popup, scene, onStop)
  const type = AGENT_SOCKET_TYPES.TOKEN_QUOTA_EXHAUSTED
  return {
    ...pushes,
    // This one tells of the quota, or of what an answer costs: each of the two leaves the other's alone.
    [type]: (push, conversation) => [pushes, ORDER_PUSHES].forEach(table => table[type](push, conversation)),
  }
}
