import type { Ref } from 'vue'
import { fieldsOf, firstOf, numberOf, textOf } from '@/core/answer'
import { tellOnce } from '@/features/conversation/pushes'
import type { ConversationRules, Push } from '@/features/conversation/types'
import { translateText } from '@/i18n'
import type DetailQuotaPopup from './DetailQuotaPopup.vue'

/** The push or record is about the AI quota, not about beans. */
export function isTokenQuota(data: unknown): boolean {
  const { quotaType, tokenBase, tokenOther, tokenSrc } = fieldsOf(data)
  return (
    textOf(quotaType).toUpperCase() === 'TOKEN' || [tokenBase, tokenOther, tokenSrc].every(value => firstOf(value) !== undefined)
  )
}

/** Lets the user buy more quota. Where they need only agree to spend what they have, the words must do. */
function offerQuota(popup: InstanceType<typeof DetailQuotaPopup>, { type, data }: Push): void {
  const quota = fieldsOf(data)
  if (textOf(quota.scene).toUpperCase() === 'EXTRA_CONSENT_REQUIRED') return
  if (!popup.openByQuotaEvent(type, quota) && !numberOf(quota.tokenOther)) popup.openRechargeRequired(quota)
}

/** Tells the user in the conversation that the quota is used up, or nearly so, and lets them buy more in the page's popup. */
export function quotaPushes(popup: Readonly<Ref<InstanceType<typeof DetailQuotaPopup> | null>>): ConversationRules['pushes'] {
  const take = (push: Push, conversation: Parameters<typeof tellOnce>[1]) => {
    if (!isTokenQuota(push.data)) return
    const isUsedUp = push.type === 14
    if (isUsedUp || numberOf(fieldsOf(push.data).tokenOther))
      tellOnce([{ kind: 'notice', text: translateText(isUsedUp ? 'TOKEN已耗尽' : 'TOKEN即将耗尽') }], conversation)
    offerQuota(popup.value!, push)
  }
  return { 14: take, 25: take, 27: take }
}
