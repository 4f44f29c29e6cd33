import { fieldsOf, listOf, numberOf, parseJson, textOf, type Fields } from '@/core/answer'
import { splitThinkResult } from '@/features/answers/answerText'
import type { ConversationRules, Part } from '@/features/conversation/types'
import { readBeanOrder } from '@/features/generation/orders'
import { translateText } from '@/i18n'

const parsed = (value: unknown): unknown => (typeof value === 'string' ? parseJson(value) : value)

/** The summary of the newest version of a decision report. */
function reportWords(data: unknown): string {
  const { result } = fieldsOf(listOf(fieldsOf(data).versions).at(-1) ?? data)
  const { report } = fieldsOf(parsed(result))
  return textOf(fieldsOf(report ?? parsed(result)).executive_summary)
}

function paymentWords(data: unknown): string {
  if (fieldsOf(data).quotaType) return translateText('TOKEN已耗尽')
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
  25: data => (numberOf(fieldsOf(data).tokenOther) ? translateText('TOKEN即将耗尽') : ''),
  47: data =>
    listOf(data)
      .map(({ markdown, enterpriseName }) => textOf(markdown, enterpriseName))
      .join('\n\n'),
}

const inWords = (type: number, data: unknown): Part[] => {
  const words = WORDS[type]!(data)
  return words ? [{ kind: 'answer', ...splitThinkResult(words) }] : []
}

export const LATER_PUSHES: ConversationRules['pushes'] = Object.fromEntries(
  [14, 20, 22, 25, 47].map(type => [
    type,
    ({ data }, conversation) => {
      const parts = inWords(type, data)
      if (parts.length) conversation.add({ role: 'ai', parts })
    },
  ]),
)

const recordWords = (type: number) => (record: Fields) => inWords(type, { ...record, ...fieldsOf(parsed(record.data)) })

export const LATER_RECORDS: ConversationRules['records'] = {
  4: recordWords(22),
  5: recordWords(5),
  14: recordWords(14),
  22: recordWords(22),
  23: recordWords(22),
}
