import { fieldsOf, firstOf, jsonOf, listOf, numberOf, textOf, type Fields } from '@/core/answer'
import { splitThinkResult } from '@/features/answers/answerText'
import type { ConversationRules, Part, Push } from '@/features/conversation/types'
import { readBeanOrder } from '@/features/generation/orders'
import type DetailQuotaPopup from '@/features/quota/DetailQuotaPopup.vue'
import { translateText } from '@/i18n'

/** The summary of the newest version of a decision report. */
function reportWords(data: unknown): string {
  const { result } = fieldsOf(listOf(fieldsOf(data).versions).at(-1) ?? data)
  const { report } = fieldsOf(jsonOf(result))
  return textOf(fieldsOf(report ?? jsonOf(result)).executive_summary)
}

/** The push is about the AI quota, not about beans. */
function isQuota(data: unknown): boolean {
  const { quotaType, tokenBase, tokenOther, tokenSrc } = fieldsOf(data)
  return (
    textOf(quotaType).toUpperCase() === 'TOKEN' || [tokenBase, tokenOther, tokenSrc].every(value => firstOf(value) !== undefined)
  )
}

const lowQuotaWords = (data: unknown): string =>
  isQuota(data) && numberOf(fieldsOf(data).tokenOther) ? translateText('TOKEN即将耗尽') : ''

function paymentWords(data: unknown): string {
  if (isQuota(data)) return translateText('TOKEN已耗尽')
  const { name, price } = readBeanOrder(data)
  return translateText('{name}：需要 {price} 金豆', { name, price })
}

/** What has no card of its own is told in words, by the type of its push. */
const WORDS: Readonly<Record<number, (data: unknown) => string>> = {
  5: data => textOf(fieldsOf(data).text),
  14: paymentWords,
  20: data =>
    listOf<unknown>(fieldsOf(data).planning)
      .map((step, i) => `${i + 1}. ${textOf(step)}`)
      .join('\n'),
  22: reportWords,
  25: lowQuotaWords,
  27: lowQuotaWords,
  47: data =>
    listOf(data)
      .map(({ markdown, enterpriseName }) => textOf(markdown, enterpriseName))
      .join('\n\n'),
}

/** What these say is the app's word, not the AI's. */
const NOTICES = [14, 25, 27]

function inWords(type: number, data: unknown): Part[] {
  const text = WORDS[type]!(data)
  if (!text) return []
  return [NOTICES.includes(type) ? { kind: 'notice', text } : { kind: 'answer', ...splitThinkResult(text) }]
}

export const laterPushes = (onQuota: (push: Push) => void): ConversationRules['pushes'] =>
  Object.fromEntries(
    [14, 20, 22, 25, 27, 47].map(type => [
      type,
      (push, conversation) => {
        const parts = inWords(type, push.data)
        const isRepeated = JSON.stringify(parts) === JSON.stringify(conversation.messages.at(-1)?.parts)
        if (parts.length && !isRepeated) conversation.add({ role: 'ai', parts })
        if (isQuota(push.data)) onQuota(push)
      },
    ]),
  )

/** Lets the user buy more quota. Where they need only agree to spend what they have, the words must do. */
export function offerQuota(popup: InstanceType<typeof DetailQuotaPopup>, { type, data }: Push): void {
  const quota = fieldsOf(data)
  if (textOf(quota.scene).toUpperCase() === 'EXTRA_CONSENT_REQUIRED') return
  if (!popup.openByQuotaEvent(type, quota) && !numberOf(quota.tokenOther)) popup.openRechargeRequired(quota)
}

const recordWords = (type: number) => (record: Fields) => inWords(type, { ...record, ...fieldsOf(jsonOf(record.data)) })

export const LATER_RECORDS: ConversationRules['records'] = {
  4: recordWords(22),
  5: recordWords(5),
  14: recordWords(14),
  22: recordWords(22),
  23: recordWords(22),
}
