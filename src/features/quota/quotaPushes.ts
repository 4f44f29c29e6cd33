import type { Ref } from 'vue'
import { fieldsOf, firstOf, numberOf, textOf, type Fields } from '@/core/answer'
import { endAwaited } from '@/features/conversation/pushes'
import type { Conversation, ConversationRules, Push } from '@/features/conversation/types'
import type DetailQuotaPopup from './DetailQuotaPopup.vue'
import { clampPercent } from './numbers'

declare module '@/features/conversation/types' {
  interface Parts {
    /** `tokens` and `percent` are what is left of the extra quota. */
    quota: { isUsedUp: boolean; tokens: number; percent: number }
  }
}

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

/** How much of the extra quota is left, in percent of the standard one. */
function extraPercent({ extraRemainingPercentage, tokenOther, tokenSrc }: Fields): number {
  const share = numberOf(tokenSrc) > 0 ? Math.round((numberOf(tokenOther) / numberOf(tokenSrc)) * 100) : 0
  return clampPercent(numberOf(extraRemainingPercentage, share))
}

/** Once for each question. */
function tellQuota(quota: Fields, isUsedUp: boolean, conversation: Conversation): void {
  const since = conversation.messages.slice(conversation.messages.findLastIndex(({ role }) => role === 'user') + 1)
  if (since.some(({ parts }) => parts.some(({ kind }) => kind === 'quota'))) return
  const part = { kind: 'quota' as const, isUsedUp, tokens: numberOf(quota.tokenOther), percent: extraPercent(quota) }
  conversation.add({ role: 'ai', parts: [part] })
}

/** Tells the user in the conversation that the quota is used up, or nearly so, and lets them buy more in the page's popup. */
export function quotaPushes(popup: Readonly<Ref<InstanceType<typeof DetailQuotaPopup> | null>>): ConversationRules['pushes'] {
  const take = (push: Push, conversation: Conversation) => {
    if (!isTokenQuota(push.data)) return
    const quota = fieldsOf(push.data)
    const isUsedUp = push.type === 14
    if (isUsedUp) endAwaited(conversation)
    if (isUsedUp || numberOf(quota.tokenOther) > 0) tellQuota(quota, isUsedUp, conversation)
    offerQuota(popup.value!, push)
  }
  return { 14: take, 25: take, 27: take }
}
