import type { Ref } from 'vue'
import { onceThere } from '@/components/later'
import { fieldsOf, numberOf, type Fields } from '@/core/answer'
import { isTokenQuota } from '@/features/conversation/prices'
import { endAwaited } from '@/features/conversation/pushes'
import type { Conversation, ConversationRules, Message, Push } from '@/features/conversation/types'
import { AGENT_SOCKET_TYPES } from '@/realtime/agentVocabulary'
import type DetailQuotaPopup from './DetailQuotaPopup.vue'
import { clampPercent } from './numbers'
import type { QuotaScene } from './quotaWaits'

declare module '@/features/conversation/types' {
  interface Parts {
    /** `tokens` and `percent` are what is left of the extra quota. `stoppedBy`: the question above has no answer. */
    quota: {
      isUsedUp: boolean
      tokens: number
      percent: number
      scene: QuotaScene
      stoppedBy?: Pick<Push, 'type' | 'data'>
      /** The work may have gone on since: nobody has heard. */
      isUnsure?: boolean
    }
  }
}

/** What is left of a part of the quota, in percent of the standard one. */
function percentLeft(told: unknown, tokens: unknown, { tokenSrc }: Fields): number {
  const share = numberOf(tokenSrc) > 0 ? Math.round((numberOf(tokens) / numberOf(tokenSrc)) * 100) : 0
  return clampPercent(numberOf(told, share))
}

function extraLeft(quota: Fields): { tokens: number; percent: number } {
  const tokens = numberOf(quota.tokenOther)
  return { tokens, percent: percentLeft(quota.extraRemainingPercentage, tokens, quota) }
}
const hasExtra = ({ tokens, percent }: ReturnType<typeof extraLeft>): boolean => tokens > 0 || percent > 0

/** Lets the user choose how to go on. */
export function askAboutQuota(popup: InstanceType<typeof DetailQuotaPopup>, { type, data }: Pick<Push, 'type' | 'data'>): void {
  const quota = fieldsOf(data)
  // Where the server leaves the choice, whoever has extra quota need only agree to spend it.
  if (popup.openByQuotaEvent(type, quota)) return
  if (hasExtra(extraLeft(quota))) popup.open(quota)
  else popup.openRechargeRequired(quota)
}

/** The word about the quota that stands under the last question, unless the work stands below it by now. */
export function quotaCardOf({ lastTurn }: Conversation): Message | undefined {
  const last = lastTurn.replies.findLast(({ parts }) => parts.some(({ kind }) => kind === 'quota' || kind === 'task'))
  return last?.parts.some(({ kind }) => kind === 'quota') ? last : undefined
}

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

  const takePush = (push: Push, conversation: Conversation) => {
    const { type, data, turn } = push
    if (!isTokenQuota(data)) return
    const quota = fieldsOf(data)
    const extra = extraLeft(quota)
    const isUsedUp = type === AGENT_SOCKET_TYPES.TOKEN_QUOTA_EXHAUSTED
    const stops = isUsedUp || warningsStop
    if (stops) {
      onStop?.(conversation)
      endAwaited(conversation, turn)
    }
    const isTold = stops || (hasExtra(extra) && !percentLeft(quota.baseRemainingPercentage, quota.tokenBase, quota))
    // At most one card for each question.
    if (isTold && !quotaCardOf(conversation))
      turn.add({ parts: [{ kind: 'quota', isUsedUp, ...extra, scene, stoppedBy: stops ? { type, data } : undefined }] })

    // The server may send a push twice in a row.
    const text = JSON.stringify([type, data])
    if (text === lastPush && popup.value?.isOpen()) return
    lastPush = text
    onceThere(popup, there => askAboutQuota(there, push))
  }
  return {
    [AGENT_SOCKET_TYPES.TOKEN_QUOTA_EXHAUSTED]: takePush,
    [AGENT_SOCKET_TYPES.TOKEN_BASE_QUOTA_USED]: takePush,
    [AGENT_SOCKET_TYPES.TOKEN_QUOTA_WARNING]: takePush,
  } satisfies ConversationRules['pushes']
}
