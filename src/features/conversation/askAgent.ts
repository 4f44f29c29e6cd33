import { translateText } from '@/i18n'
import { isOnline } from '@/platform/device'
import { AgentProtocolError, AgentRefusal } from '@/realtime/agentFrames'
import { streamAgentChat } from '@/realtime/streamAgentChat'
import type { Answerer, TurnRules } from './types'
import { keepUntilTaken } from './stored/unsentQuestions'

const TIME_LIMIT = 120_000

/** Lets the agent service answer, over the one channel that the account has for it. */
export const askAgent =
  ({ timeLimit = TIME_LIMIT, failureText }: TurnRules): Answerer =>
  ({ text, prompt, deleteLast }, sink, conversation) => {
    const isTaken = keepUntilTaken(conversation, { text, prompt })
    if (!isOnline()) {
      sink.fail(translateText('网络连接不可用，请检查网络设置后重试。'))
      return () => undefined
    }
    let hasBegun = false
    const giveUp = () => {
      // What breaks off half-way may still be finished and stored.
      if (hasBegun) sink.detach()
      else {
        sink.fail(translateText('请求超时，请检查网络连接后重试。'))
        answer.connection.cancelActiveTurn()
      }
      answer.close()
    }
    let watchdog = setTimeout(giveUp, timeLimit)
    const hearing =
      <Payload extends unknown[]>(take: (...payload: Payload) => void, isOver = true) =>
      (...payload: Payload) => {
        clearTimeout(watchdog)
        if (!isOver) watchdog = setTimeout(giveUp, timeLimit)
        hasBegun = true
        isTaken()
        take(...payload)
      }
    const answer = streamAgentChat(
      { memoryId: conversation.id, ...prompt, userMessage: text, deleteLast },
      {
        onChunkReceived: hearing(sink.write, false),
        onComplete: hearing(sink.end),
        onFail(error) {
          clearTimeout(watchdog)
          const isRefused = error instanceof AgentRefusal
          const isStored = hasBegun || (error instanceof AgentProtocolError && !isRefused)
          if (isStored) isTaken()
          const ownWords = isRefused ? error.message : failureText?.()
          sink.fail(ownWords ?? translateText('深度思考服务暂时不可用，请检查您的网络连接或稍后再试。'), isStored)
        },
        onReplaced: hearing(sink.detach),
      },
    )
    return leaveRunning => {
      clearTimeout(watchdog)
      if (leaveRunning) return
      isTaken()
      answer.connection.cancelActiveTurn({ closeAfter: true })
    }
  }
