import { Quote } from 'lucide-static'
import { plainTextOf } from '@/features/answers/plainText'
import type { MessageAction } from '@/features/messageActions/actions'
import { translateText } from '@/i18n'
import { showToast } from '@/platform/feedback'
import { answerTextOf } from './messageText'
import type { ConversationPage, Message } from './types'

/** The next question is about this answer. */
export const quoteAnswer = (message: Message, { draft }: ConversationPage): MessageAction => ({
  text: translateText('引用'),
  icon: Quote,
  run() {
    draft.quote = plainTextOf(answerTextOf(message)).replace(/\s+/g, ' ').trim()
    if (!draft.quote) showToast('该内容暂无可引用文字')
  },
})
