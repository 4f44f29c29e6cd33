import type { Ref } from 'vue'
import { fieldsOf, firstOf, numberOf, textOf, type Fields } from '@/core/answer'
import { endAwaited } from '@/features/conversation/pushes'
import type { Conversation, ConversationRules, Message, Push } from '@/features/conversation/types'
import { PUSH } from '@/realtime/agentVocabulary'
import type DetailQuotaPopup from './DetailQuotaPopup.vue'
import { clampPercent } from './numbers'
import type { QuotaScene } from './quotaWaits'

declare module '@/features/conversation/types' {
  interface Parts {
    /** `tokens` and `percent` are what is left of the extra quota. */
    quota: { isUsedUp: boolean; tokens: number; percent: number; scene: QuotaScene }
  }
}

/** The push or record is about the AI quota, not about beans. */
export function isTokenQuota(data: unknown): boolean {
  const { quotaType, tokenBase, tokenOther, tokenSrc } = fieldsOf(data)
  return (
    textOf(quotaType).toUpperCase() === 'TOKEN' || [tokenBase, tokenOther, tokenSrc].every(value => firstOf(value) !== undefined)
  )
}

/** What is left of a part of the quota, in percent of the standard one. */
function percentLeft(told: unknown, tokens: unknown, { tokenSrc }: Fields): number {
  const share = numberOf(tokenSrc) > 0 ? Math.round((numberOf(tokens) / numberOf(tokenSrc)) * 100) : 0
  return clampPercent(numberOf(told, share))
}

/** The word about the quota that stands under the last question. */
export const quotaCardOf = ({ messages }: Conversation): Message | undefined =>
  messages
    .slice(messages.findLastIndex(({ role }) => role === 'user') + 1)
    .findLast(({ parts }) => parts.some(({ kind }) => kind === 'quota'))

/**
 * Tells the user in the conversation that the quota is used up, or nearly so, and lets them buy more in the page's popup. Where
 * files are generated, a warning stops the work too. `onStop`: what was about to begin there has to wait for that.
 */
export function quotaPushes(
  popup: Readonly<Ref<InstanceType<typeof DetailQuotaPopup> | null>>,
  scene: QuotaScene,
  onStop?: (conversation: Conversation) => void,
) {
  const warningsStop = scene === 'generateContent'
  let lastPush = ''

  const take = ({ type, data }: Push, conversation: Conversation) => {
    if (!isTokenQuota(data)) return
    const quota = fieldsOf(data)
    const tokens = numberOf(quota.tokenOther)
    const percent = percentLeft(quota.extraRemainingPercentage, tokens, quota)
    const hasExtra = tokens > 0 || percent > 0
    const isUsedUp = type === PUSH.TOKEN_QUOTA_EXHAUSTED
    if (isUsedUp || warningsStop) {
      onStop?.(conversation)
      endAwaited(conversation)
    }
    const isTold = isUsedUp || warningsStop || (hasExtra && !percentLeft(quota.baseRemainingPercentage, quota.tokenBase, quota))
    // Once for each question.
    if (isTold && !quotaCardOf(conversation))
      conversation.add({ role: 'ai', parts: [{ kind: 'quota', isUsedUp, tokens, percent, scene }] })

    // The server may send a push twice in a row.
    const push = JSON.stringify([type, data])
    if (push === lastPush && popup.value!.isOpen()) return
    lastPush = push
    // Where the server leaves the choice, whoever has extra quota need only agree to spend it.
    if (popup.value!.openByQuotaEvent(type, quota)) return
    if (hasExtra) popup.value!.open(quota)
    else popup.value!.openRechargeRequired(quota)
  }
  return {
    [PUSH.TOKEN_QUOTA_EXHAUSTED]: take,
    [PUSH.TOKEN_BASE_QUOTA_USED]: take,
    [PUSH.TOKEN_QUOTA_WARNING]: take,
  } satisfies ConversationRules['pushes']
}
