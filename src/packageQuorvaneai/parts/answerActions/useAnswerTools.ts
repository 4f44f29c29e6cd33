import type { Ref } from 'vue'
import { Copy, FileDown, Share2, Volume2 } from 'lucide-static'
import { onceThere } from '@/components/later'
import { copyForUser } from '@/core/toasts'
import { plainTextOf } from '@/features/answers/plainText'
import { answerTextOf } from '@/features/conversation/messageText'
import { quoteAnswer } from '@/features/conversation/quoteAnswer'
import { saveMedia } from '@/features/conversation/saveMedia'
import type { ConversationPage, Message } from '@/features/conversation/types'
import type { MessageAction } from '@/features/messageActions/actions'
import { useReadAloud } from '@/features/readAloud/useReadAloud'
import { translateText } from '@/i18n'
import type ExportSheet from './ExportSheet.vue'
import { sharedMessages } from './sharedMessages'
import { useFeedback } from './useFeedback'

/** Offers to share an answer that holds anything others can see. */
export const shareAnswer = (message: Message, talk: ConversationPage): MessageAction[] =>
  sharedMessages([message]).length
    ? [{ text: translateText('分享'), icon: Share2, below: 'icon', run: () => (talk.picked = [message]) }]
    : []

const isExportable = ({ origin, parts }: Message): boolean =>
  origin !== 'proactive' && parts.some(part => part.kind === 'answer' && part.exportable)

/** What the user can do with the answers of the AI. */
export function useAnswerTools(
  exportSheet: Readonly<Ref<InstanceType<typeof ExportSheet> | null>>,
  isShown: (message: Message) => boolean,
) {
  const feedback = useFeedback()
  const speaker = useReadAloud(isShown)

  function actions(message: Message, talk: ConversationPage): MessageAction[] {
    if (message.role !== 'ai' || message.state !== 'done') return []
    const text = answerTextOf(message)
    const read = () => speaker.read(message)
    const onText: MessageAction[] = [
      { text: translateText('复制'), icon: Copy, below: 'icon', run: () => void copyForUser(plainTextOf(text)) },
      { text: translateText('朗读'), icon: Volume2, isOn: speaker.readId === message.id, below: 'icon', run: read },
      { ...quoteAnswer(message, talk), below: 'nothing' },
    ]
    const save = () => onceThere(exportSheet, sheet => sheet.open(talk.conversation.id, text))
    return [
      ...(text ? onText : []),
      ...feedback.actions(message, talk),
      ...shareAnswer(message, talk),
      ...(isExportable(message) ? [{ text: translateText('导出文件'), icon: FileDown, run: save }] : []),
      ...saveMedia(message),
    ]
  }
  return { actions, feedback, speaker }
}
