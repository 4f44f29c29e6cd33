import { Quote } from 'lucide-static'
import { plainTextOf } from '@/features/answers/plainText'
import type { MessageAction } from '@/features/messageActions/actions'
import { translateText } from '@/i18n'
import { showToast } from '@/platform/feedback'
import type { ConversationPage, Message } from './types'

/** The next question is about this answer. */
export const quoteAnswer = ({ parts }: Message, { draft }: ConversationPage): MessageAction => ({
  text: translateText('引用'),
  icon: Quote,
  run() {
    const words = parts.map(part => (part.kind === 'answer' ? plainTextOf(part.resultContent) : 'text' in part ? part.text : ''))
    draft.quote = words.join(' ').replace(/\s+/g, ' ').trim()
    if (!draft.quote) showToast('该内容暂无可引用文字')
  },
})
