import { translateText } from '@/i18n'
import { isOnline } from '@/platform/device'
import { streamAgentChat } from '@/realtime/streamAgentChat'
import type { Answerer, TurnRules } from './types'

const TIME_LIMIT = 120_000

/** Lets the agent service answer, over the one channel that the account has for it. */
export const askAgent =
  ({ prompt, timeLimit = TIME_LIMIT, failureText }: TurnRules): Answerer =>
  ({ text, deleteLast }, sink, conversation) => {
    if (!isOnline()) {
      sink.fail(translateText('网络连接不可用，请检查网络设置后重试。'))
      return () => undefined
    }
    const giveUp = () => {
      sink.fail(translateText('请求超时，请检查网络连接后重试。'))
      answer.connection.cancelActiveTurn()
      answer.close()
    }
    const watchdog = setTimeout(giveUp, timeLimit)
    /** After its first sign the agent may take all the time that it needs. */
    const hearing =
      <Payload extends unknown[]>(take: (...payload: Payload) => void) =>
      (...payload: Payload) => {
        clearTimeout(watchdog)
        take(...payload)
      }
    const answer = streamAgentChat(
      { memoryId: conversation.id, ...prompt?.(), userMessage: text, deleteLast },
      {
        onChunkReceived: hearing(sink.write),
        onComplete: hearing(sink.end),
        onFail: hearing(() =>
          sink.fail(failureText?.() ?? translateText('深度思考服务暂时不可用，请检查您的网络连接或稍后再试。')),
        ),
        onReplaced: hearing(sink.detach),
      },
    )
    return leaveRunning => {
      clearTimeout(watchdog)
      if (!leaveRunning) answer.connection.cancelActiveTurn({ closeAfter: true })
    }
  }
