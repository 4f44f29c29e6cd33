import { reactive } from 'vue'
import { ThumbsDown, ThumbsUp } from 'lucide-static'
import { getAnswerFeedbacks, sendAnswerFeedback, type FeedbackType } from '@/api/talks'
import { toastError, toastSuccess } from '@/core/toasts'
import { messageAt } from '@/features/conversation/stored/identity'
import type { ConversationPage, Message } from '@/features/conversation/types'
import type { MessageAction } from '@/features/messageActions/actions'
import { translateText } from '@/i18n'

/** Whether the user likes an answer. */
export function useFeedback() {
  const given = reactive(new Map<string, FeedbackType>())
  const onItsWay = new Set<string>()

  async function give(feedbackType: FeedbackType, { id }: Message, { conversation, loading }: ConversationPage): Promise<void> {
    if (onItsWay.has(id)) return
    const chosen = given.get(id) === feedbackType ? 0 : feedbackType
    onItsWay.add(id)
    try {
      // Another phone may have asked something before it.
      await loading.run()
      const displayIndex = conversation.find(id)?.place ?? 0
      const answer = await sendAnswerFeedback(conversation.id, { displayIndex, feedbackType: chosen })
      given.set(id, chosen)
      toastSuccess(answer)
    } catch (error) {
      toastError(error, '反馈提交失败')
    }
    onItsWay.delete(id)
  }

  return {
    async load({ conversation }: ConversationPage): Promise<void> {
      const feedbacks = await getAnswerFeedbacks(conversation.id).catch(() => [])
      for (const { displayIndex, feedbackType } of feedbacks) {
        const message = messageAt(conversation, displayIndex)
        if (message?.role === 'ai') given.set(message.id, feedbackType)
      }
    },
    actions: (message: Message, talk: ConversationPage): MessageAction[] =>
      ([1, -1] as const).map(type => ({
        text: translateText(type === 1 ? '点赞' : '点踩'),
        icon: type === 1 ? ThumbsUp : ThumbsDown,
        isOn: given.get(message.id) === type,
        below: 'icon',
        run: () => void give(type, message, talk),
      })),
  }
}
