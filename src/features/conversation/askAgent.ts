import { translateText } from '@/i18n'
import { isOnline } from '@/platform/device'
import { AgentProtocolError, AgentRefusal } from '@/realtime/agentFrames'
import { streamAgentChat } from '@/realtime/streamAgentChat'
import type { Answerer, TurnRules } from './types'
import { keepUntilTaken } from './stored/keptTurns'

const TIME_LIMIT = 120_000
/** A timer that is later than this has waited for a phone that slept, in milliseconds. */
const BRIEF = 1000

/** Lets the agent service answer, over the one channel that the account has for it. */
export const askAgent =
  ({ timeLimit = TIME_LIMIT, failureText }: TurnRules): Answerer =>
  ({ text, prompt }, sink, conversation) => {
    const isTaken = keepUntilTaken(conversation, { text, prompt }, sink.turn)
    if (!isOnline()) {
      sink.fail(translateText('网络连接不可用，请检查网络设置后重试。'))
      return () => undefined
    }
    let answer: ReturnType<typeof streamAgentChat> | undefined
    let watchdog: ReturnType<typeof setTimeout> | undefined
    let due = 0
    let hasArrived = false
    let hasBegun = false
    let isOver = false

    function listen() {
      clearTimeout(watchdog)
      due = Date.now() + timeLimit
      watchdog = setTimeout(giveUp, timeLimit)
    }
    async function giveUp() {
      const hasSlept = Date.now() - due > BRIEF
      // What breaks off half-way may still be finished and stored.
      if (hasBegun) sink.detach()
      else {
        // The phone may have slept through the answer, or through its beginning.
        const stored = await sink.lookUp()
        if (hasBegun || isOver) return
        if (stored === 'answered') sink.detach()
        else if (hasSlept) return listen()
        else {
          sink.fail(translateText('请求超时，请检查网络连接后重试。'))
          answer?.connection.cancelActiveTurn()
        }
      }
      answer?.close()
    }
    const end =
      <Payload extends unknown[], Result>(take: (...payload: Payload) => Result) =>
      (...payload: Payload) => {
        clearTimeout(watchdog)
        isOver = true
        return take(...payload)
      }

    function ask(deleteLast: boolean) {
      listen()
      answer = streamAgentChat(
        { memoryId: conversation.id, ...prompt, userMessage: text, deleteLast },
        {
          onStarted: () => (hasArrived = true),
          onChunkReceived(chunk) {
            listen()
            hasArrived = hasBegun = true
            isTaken()
            sink.write(chunk)
          },
          onComplete: end(() => {
            isTaken()
            sink.end()
          }),
          onFail: end(error => {
            const isRefused = error instanceof AgentRefusal
            const isBroken = error instanceof AgentProtocolError && !isRefused
            if (isBroken) isTaken()
            const ownWords = isRefused ? error.message : failureText?.()
            sink.fail(ownWords ?? translateText('深度思考服务暂时不可用，请检查您的网络连接或稍后再试。'), isBroken)
          }),
          onReplaced: end(sink.detach),
          onOverheard: sink.overhear,
        },
      )
    }
    sink.begin(ask)
    return end((leaveRunning: boolean) => {
      if (!leaveRunning) answer?.connection.cancelActiveTurn({ closeAfter: true })
      return hasArrived
    })
  }
