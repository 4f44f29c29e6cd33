import { listOf, textOf } from '@/core/answer'
import { splitThinkResult } from '@/features/answers/answerText'
import { tellOnce } from '@/features/conversation/pushes'
import type { ConversationRules, Part } from '@/features/conversation/types'

const inWords = (text: string): Part[] => (text ? [{ kind: 'answer', ...splitThinkResult(text) }] : [])

/** What has no card of its own is told in words, by the type of its push. */
const KINDS: Readonly<Record<number, (data: unknown) => Part[]>> = {
  47: data =>
    inWords(
      listOf(data)
        .map(({ markdown, enterpriseName, name }) => textOf(markdown, enterpriseName, name))
        .join('\n\n'),
    ),
}

export const LATER_PUSHES: ConversationRules['pushes'] = Object.fromEntries(
  Object.entries(KINDS).map(([type, partsOf]) => [type, ({ data }, conversation) => tellOnce(partsOf(data), conversation)]),
)
