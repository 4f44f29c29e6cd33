import { AnswerText } from '@/features/answers/answerText'
import { translateText } from '@/i18n'
import { askAgent } from './askAgent'
import { endTurn, keep } from './stored/keptTurns'
import { lookUp } from './stored/lookUp'
import { beginningOf } from './stored/storedTurns'
import type { Answerer, AnswerSink, Conversation, Message, NewReply, Question, SentQuestion, TurnRules, TurnState } from './types'
import { parseUserMessage } from './userMessage'

/** How long the server may be at an answer that nobody follows, in milliseconds. */
export const PATIENCE = 300_000
const BRIEF_PATIENCE = 5000

/** What was sent, to be asked once more. */
export const questionOf = (sent: SentQuestion): Question => ({ ...sent, draft: parseUserMessage(sent.text) })

interface Failed {
  conversation: Conversation
  message: Message
  question: Question
  rules: TurnRules
}

/** Says in the message why it holds no answer, and lets the user ask again in its place. `spent`: see `Question`. */
export function showFailure(reason: string, { conversation, message, question, rules }: Failed, spent = question.spent): void {
  const retry = () => void startTurn(conversation, { ...question, isRepeated: true, spent }, rules, message)
  message.parts.push({ kind: 'notice', text: reason, retry })
}

/**
 * Gets the question of the last turn answered, in a new message or `instead` of another, which may stand in an older turn. It goes on
 * while another conversation is on the screen.
 */
export function startTurn(conversation: Conversation, question: Question, rules: TurnRules, instead?: Message): Message {
  const blank: NewReply = { parts: [] }
  const message = instead ? conversation.replace(instead, blank) : conversation.lastTurn.add(blank)
  const turn = conversation.turnOf(message)!
  Object.assign(turn, {
    state: 'answering',
    writes: message.id,
    begunAt: Date.now(),
    endedAt: undefined,
    begins: undefined,
    broken: undefined,
    agreedPrice: undefined,
  })
  keep(conversation, turn, { state: undefined, isWanted: undefined, begins: undefined })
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
    turn.begins = beginningOf(answer)
    rules.onGrow?.(message)
  }

  /** `state`: that of the turn from now on. What has had no sign of the service may never have reached it. */
  function finish(isWhole: boolean, failure?: string, state: TurnState = turn.state === 'sending' ? 'unsent' : 'over') {
    if (isOver) return
    isOver = true
    endActivity()
    if (state !== 'unheard') text.take()
    turn.state = state
    if (!failure || keepsText) show()
    else message.parts = message.parts.filter(({ kind }) => kind !== 'answer')
    if (failure) showFailure(failure, { conversation, message, question, rules }, spent)
    if (state === 'unheard') keep(conversation, turn, { begins: turn.begins })
    if (!message.parts.length) conversation.remove(message)
    rules.onEnd?.(message, isWhole)
  }

  const sink: AnswerSink = {
    turn,
    message,
    write(chunk) {
      if (isOver) return
      text.take(chunk)
      show()
    },
    add(part) {
      if (!isOver) message.parts.push(part)
    },
    end() {
      turn.endedAt = Date.now()
      finish(true)
    },
    fail(reason, isBroken) {
      if (isBroken) {
        spent = true
        turn.broken = text.take().parts().resultContent
      }
      finish(false, reason)
    },
    detach(reason) {
      if (!isOver) turn.search = { until: Date.now() + (reason ? BRIEF_PATIENCE : PATIENCE), reason, rules }
      finish(false, undefined, 'unheard')
    },
    overhear(chunk) {
      if (turn.state !== 'unheard' && turn.state !== 'over') return
      const begins = beginningOf(text.take(chunk).parts())
      if (begins !== turn.begins) keep(conversation, turn, { begins, state: undefined })
      turn.begins = begins
      if (chunk !== undefined) return
      turn.endedAt = Date.now()
      if (turn.search) turn.search.until = turn.endedAt + BRIEF_PATIENCE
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
      const stored = await lookUp(conversation, question, turn)
      if (!stored) return 'unknown'
      if (stored.answers && spent !== true && spent !== stored.answers) return 'answered'
      spent = stored.answers
      return stored.isLast ? 'asked' : 'unknown'
    },
  }
  const endActivity = conversation.begin({
    refusal: translateText('AI正在回复中，请稍后发送'),
    stop({ leaveRunning = false } = {}) {
      if (leaveRunning) {
        const goesOn = stopAnswering?.(true) !== undefined
        return goesOn ? sink.detach() : finish(false)
      }
      // What stood here is gone, and may have been paid for.
      const isWanted = !!instead && !message.parts.length
      finish(false, isWanted ? translateText('已停止生成') : undefined)
      const hasArrived = stopAnswering?.(false)
      if (hasArrived || turn.state !== 'unsent') endTurn(conversation, turn, isWanted)
      else keep(conversation, turn, { isWanted })
    },
  })
  const answer = question.isDebated ? rules.debate : rules.answer
  stopAnswering = (answer ?? askAgent(rules))(question, sink, conversation)
  return message
}
