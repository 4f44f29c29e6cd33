import { AnswerText } from '@/features/answers/answerText'
import { translateText } from '@/i18n'
import { askAgent } from './askAgent'
import { lookUp } from './stored/lookUp'
import { endings } from './stored/questionNotes'
import { giveUpUnsent } from './stored/unsentQuestions'
import type { Answerer, AnswerSink, Conversation, Message, NewMessage, Question, SentQuestion, TurnRules } from './types'
import { parseUserMessage } from './userMessage'

/** How long the server may be at an answer that nobody follows, in milliseconds. */
export const PATIENCE = 300_000
const BRIEF_PATIENCE = 5000

/** A question and the message for its answer. */
interface Turn {
  conversation: Conversation
  message: Message
  question: Question
  rules: TurnRules
}

/** What was sent, to be asked once more. */
export const questionOf = (sent: SentQuestion): Question => ({ ...sent, draft: parseUserMessage(sent.text) })

/** Says in the message why it holds no answer, and lets the user ask again in its place. `spent`: see `Question`. */
export function showFailure(reason: string, { conversation, message, question, rules }: Turn, spent = question.spent): void {
  const retry = () => void startTurn(conversation, { ...question, isRepeated: true, spent }, rules, message)
  message.parts.push({ kind: 'notice', text: reason, retry })
}

/**
 * Gets a question answered, in a new message or `instead` of another. The turn belongs to its conversation and its message:
 * it goes on while another conversation is on the screen.
 */
export function startTurn(conversation: Conversation, question: Question, rules: TurnRules, instead?: Message): Message {
  const blank: NewMessage = { role: 'ai', parts: [], state: 'waiting' }
  const message = instead ? conversation.replace(instead, blank) : conversation.add(blank)
  endings.set(conversation)
  const isDeepThinking = rules.isDeepThinking?.()
  const keepsText = !!rules.keepsText?.()
  const text = new AnswerText()
  let stopAnswering: ReturnType<Answerer> | undefined
  let isOver = false
  let { spent } = question

  function show() {
    const answer = text.parts(!isOver && isDeepThinking)
    if (!answer.thinkContent && !answer.resultContent && !answer.searchCount) return
    const shown = message.parts.find(part => part.kind === 'answer')
    if (shown) Object.assign(shown, answer)
    else message.parts.unshift({ kind: 'answer', ...answer })
    if (!isOver) message.state = 'streaming'
    rules.onGrow?.(message)
  }

  function finish(isWhole: boolean, failure?: string) {
    if (isOver) return
    isOver = true
    endActivity()
    text.take()
    message.state = 'done'
    if (!failure || keepsText) show()
    else message.parts = message.parts.filter(({ kind }) => kind !== 'answer')
    if (failure) showFailure(failure, { conversation, message, question, rules }, spent)
    if (!message.parts.length) conversation.remove(message)
    rules.onEnd?.(message, isWhole)
  }

  const sink: AnswerSink = {
    message,
    write(chunk) {
      if (isOver) return
      text.take(chunk)
      show()
    },
    add(part) {
      if (!isOver) message.parts.push(part)
    },
    end: () => finish(true),
    fail(reason, isBroken) {
      if (isBroken) spent = true
      finish(false, reason)
    },
    detach(reason) {
      if (!isOver) conversation.missing = { until: Date.now() + (reason ? BRIEF_PATIENCE : PATIENCE), reason, rules }
      finish(false)
    },
    begin(ask) {
      if (!question.isRepeated) return ask(false)
      void sink.lookUp().then(stored => {
        if (isOver) return
        if (stored === 'answered') sink.detach()
        else ask(stored === 'asked')
      })
    },
    async lookUp() {
      const stored = await lookUp(conversation, question, message)
      if (stored && spent !== true && spent !== stored) return 'answered'
      if (stored === undefined) return 'unknown'
      spent = stored
      return 'asked'
    },
  }
  const endActivity = conversation.begin({
    refusal: translateText('AI正在回复中，请稍后发送'),
    stop({ leaveRunning = false } = {}) {
      // What stood here is gone, and may have been paid for.
      const isLost = !!instead && !leaveRunning && !message.parts.length
      if (!leaveRunning && message.state === 'waiting') endings.set(conversation, { isWanted: isLost })
      finish(false, isLost ? translateText('已停止生成') : undefined)
      const hasArrived = stopAnswering?.(leaveRunning) ?? !isLost
      if (hasArrived && !leaveRunning) giveUpUnsent(conversation, question.text)
    },
  })
  const answer = question.isDebated ? rules.debate : rules.answer
  stopAnswering = (answer ?? askAgent(rules))(question, sink, conversation)
  return message
}
