import type { Ref } from 'vue'
import { fieldsOf, firstOf, numberOf, textOf } from '@/core/answer'
import { endAwaited, tellOnce } from '@/features/conversation/pushes'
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

/** Where the server leaves the choice, whoever has extra quota need only agree to spend it. */
function offerQuota(popup: InstanceType<typeof DetailQuotaPopup>, { type, data }: Push): void {
  const quota = fieldsOf(data)
  if (popup.openByQuotaEvent(type, quota)) return
  if (numberOf(quota.tokenOther) > 0) popup.open(quota)
  else popup.openRechargeRequired(quota)
}

/** Tells the user in the conversation that the quota is used up, or nearly so, and lets them buy more in the page's popup. */
export function quotaPushes(popup: Readonly<Ref<InstanceType<typeof DetailQuotaPopup> | null>>): ConversationRules['pushes'] {
  const take = (push: Push, conversation: Parameters<typeof tellOnce>[1]) => {
    if (!isTokenQuota(push.data)) return
    const isUsedUp = push.type === 14
    if (isUsedUp) endAwaited(conversation)
    if (isUsedUp || numberOf(fieldsOf(push.data).tokenOther))
      tellOnce([{ kind: 'notice', text: translateText(isUsedUp ? 'TOKEN已耗尽' : 'TOKEN即将耗尽') }], conversation)
    offerQuota(popup.value!, push)
  }
  return { 14: take, 25: take, 27: take }
}
