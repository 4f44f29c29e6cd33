import type { Message } from './types'

/** What a message says, as it was written. Thoughts are no part of it. */
export const answerTextOf = ({ parts }: Pick<Message, 'parts'>): string =>
  parts
    .map(part => (part.kind === 'answer' ? part.resultContent : 'text' in part ? part.text : ''))
    .filter(Boolean)
    .join('\n')

/** What the AI has answered, alone. */
export const resultOf = ({ parts }: Pick<Message, 'parts'>): string =>
  parts.find(part => part.kind === 'answer')?.resultContent ?? ''
