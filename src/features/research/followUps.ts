import { FileChartColumn, MessageCirclePlus } from 'lucide-static'
import { resultOf } from '@/features/conversation/messageText'
import type { Cards, ConversationPage, ConversationRules, Message } from '@/features/conversation/types'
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

export const RESEARCH_CARDS: Cards = { decisionBox: DecisionBox }

function continueTalk(talk: ConversationPage): void {
  if (tellAgent(talk, '继续补充') && talk.canStop) showToast({ text: '正在分析中...', duration: 1500 })
}

const REPORT = '请对以上内容进行分析报告'

function requestReport(message: Message, talk: ConversationPage): void {
  const answer = resultOf(message)
  if (!answer) return showToast('无法分析当前消息')
  const isAsked = talk.ask(translateText(REPORT), {
    sent: answer,
    rules: {
      prompt: () => ({ type: 'aidialecticalreport' }),
      failureText: () => translateText('AI服务返回异常，请稍后再试。'),
      onEnd: ({ parts }, isWhole) => isWhole && parts.push({ kind: 'decisionBox' }),
    },
  })
  if (isAsked && talk.canStop) showToast({ text: '正在生成分析报告...', duration: 1500 })
}

/** A report is asked for with the answer itself, which the server keeps as the user's words. */
export const restoreReport: ConversationRules['restore'] = ({ role, sent }, index, all) => {
  const isReport = role === 'user' && sent?.text && all.slice(0, index).some(earlier => resultOf(earlier) === sent.text)
  if (!isReport) return
  all[index]!.parts = [{ kind: 'text', text: translateText(REPORT) }]
  if (all[index + 1]?.role === 'ai') all[index + 1]!.parts.push({ kind: 'decisionBox' })
}

/** How the user can go on from an answer that agents have argued out. */
export const researchFollowUps = (message: Message, talk: ConversationPage): MessageAction[] => [
  { text: translateText('继续沟通'), icon: MessageCirclePlus, run: () => continueTalk(talk) },
  { text: translateText('分析报告'), icon: FileChartColumn, run: () => requestReport(message, talk) },
]
