import { inject, provide, shallowRef, type InjectionKey, type ShallowRef } from 'vue'
import type { Conversation, ConversationRules } from '@/features/conversation/types'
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
  return quotaPushes(popup, scene, onStop)
}
