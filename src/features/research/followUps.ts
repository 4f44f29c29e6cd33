import { FileChartColumn, MessageCirclePlus } from 'lucide-static'
import type { ConversationPage, ConversationRules, Message } from '@/features/conversation/types'
import type { MessageAction } from '@/features/messageActions/actions'
import { tellAgent } from '@/features/teamwork/pushes'
import { translateText } from '@/i18n'
import { showToast } from '@/platform/feedback'
import DecisionBox from './DecisionBox.vue'

declare module '@/features/conversation/types' {
  interface Parts {
    /** The way from a report to a debate on it. */
    decisionBox: object
  }
}

export const RESEARCH_CARDS: ConversationRules['cards'] = { decisionBox: DecisionBox }

/** What an answer says, without its thoughts. */
export const resultOf = ({ parts }: Message): string => parts.find(part => part.kind === 'answer')?.resultContent ?? ''

function continueTalk(page: ConversationPage): void {
  if (tellAgent(page, '继续补充')) showToast({ text: '正在分析中...', duration: 1500 })
}

function requestReport(message: Message, page: ConversationPage): void {
  const answer = resultOf(message)
  if (!answer) return showToast('无法分析当前消息')
  const isAsked = page.ask(translateText('请对以上内容进行分析报告'), {
    sent: answer,
    rules: {
      prompt: () => ({ type: 'aidialecticalreport' }),
      failureText: () => translateText('AI分析服务暂时不可用，请稍后再试。'),
      onEnd: ({ parts }, isWhole) => isWhole && parts.push({ kind: 'decisionBox' }),
    },
  })
  if (isAsked) showToast({ text: '正在生成分析报告...', duration: 1500 })
}

/** How the user can go on from an answer that agents have argued out. */
export const researchFollowUps = (message: Message, page: ConversationPage): MessageAction[] => [
  { text: translateText('继续沟通'), icon: MessageCirclePlus, run: () => continueTalk(page) },
  { text: translateText('分析报告'), icon: FileChartColumn, run: () => requestReport(message, page) },
]
