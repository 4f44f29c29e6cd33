import { randomUUID } from 'node:crypto'
import type { WebSocket } from 'ws'
import { fieldsOf, parseJson, textOf, type Fields } from '@/core/answer'
import { AGENT_SOCKET_TYPES, CONVERSATION_TYPES, RELIABLE_PROTOCOL } from '@/realtime/agentVocabulary'
import { noteCreditQuery } from '../api/creditReports'
import { perAccount, type Account } from '../world'
import { startAnalysis } from './analyses'
import { creditFileStep } from './creditFile'
import { EventLog } from './eventLog'
import { pause } from '@/platform/pause'
import { Line, weatherOf } from './line'
import { quotaStop } from '../quota'
import { noteWish } from './makers'
import { offer, payOffer } from './offers'
import { push } from './pushes'
import { SAMPLES } from './samples'
import { remind } from './secretary'
import { answerText, decisionScript, piecesOf, scriptFor } from './scripts'
import { concludeDebate, isDecisionDebate, speechFor } from './decisionDebates'
import { noteAnswer, noteQuestion } from './talks'
import { workflowStep } from './workflow'
import { teamOptions, type WorkTeam } from '../workTeams'

interface TurnEvent {
  eventType: 'TURN_STARTED' | 'OUTPUT' | 'END' | 'ERROR_PROTOCOL' | 'CANCELLED'
  turnId: string
  memoryId: string
  requestId: string
  payload?: unknown
}

/** One question and what became of it. The account pays for each that was answered. */
interface Turn {
  id: string
  requestId: string
  memoryId: string
  type: string
  question: string
  /** What a debate is about. */
  report: string
  /** Asked anew in its own place: its answer is paid for when it comes, or is to be another one. */
  isRepeated: boolean
  /** The company that it is about, if any. */
  esId: string
  /** The kind of decision that it is to be analysed as. */
  decisionType: string
  /** What has been written of it so far. */
  answer: string
  startedAt: number
  state: 'running' | 'ended' | 'cancelled'
  events: EventLog<TurnEvent>
  /** Where the phone follows it, if it does. */
  line?: Line
}

/** All that an account has asked, oldest first. */
export const turnsOf = perAccount((): Turn[] => [])

const PIECE_MS = 30
const pace = perAccount(() => ({ pieceMs: PIECE_MS }))

/** How long each piece of the next answers takes, in milliseconds. */
export const setPace = (account: Account, pieceMs = PIECE_MS): void => void (pace(account).pieceMs = pieceMs)

function tell(turn: Turn, eventType: TurnEvent['eventType'], payload?: unknown): void {
  const { id: turnId, memoryId, requestId, events, line } = turn
  line?.send(events.add({ eventType, turnId, memoryId, requestId, payload }), turnId)
}

async function answer(account: Account, turn: Turn): Promise<void> {
  const { question, type, memoryId, report, esId, decisionType } = turn
  const earlier = turnsOf(account).filter(other => other.memoryId === memoryId && other !== turn)
  const step =
    type === 'humanMachine' &&
    workflowStep(
      account,
      question,
      earlier.map(other => other.question),
    )
  const debate = isDecisionDebate(type) && speechFor(type, earlier.filter(turn => turn.answer).length, report)
  const file = type === 'longConversationEnterpriseInfo' && creditFileStep(account, esId, question)
  const script = step || debate || file || (decisionType ? decisionScript(decisionType) : scriptFor(question, type))
  if (script.way === 'silent') return
  const isPaid = !script.bill || (turn.isRepeated && payOffer(account, memoryId, script.bill.bizType))
  const stop = isPaid ? script.extraTokens && quotaStop(account, script.extraTokens) : offer(account, memoryId, script.bill)
  if (stop) {
    turn.state = 'ended'
    push(account, memoryId, { type: AGENT_SOCKET_TYPES.TOKEN_QUOTA_EXHAUSTED, data: stop })
    return tell(turn, 'END')
  }

  const { pieceMs } = pace(account)
  const isPlain = script.way === 'plain'
  const say = (text: string) => (isPlain ? turn.line?.send(text, turn.id) : tell(turn, 'OUTPUT', text))
  const tellStatus = (text: string) => push(account, memoryId, { type: AGENT_SOCKET_TYPES.AGENT_STATUS, data: { text } }, false)

  if (!isPlain) tell(turn, 'TURN_STARTED')
  if (script.hits) tellStatus('正在检索公开资料')
  await pause(300)
  for (const piece of piecesOf(answerText(script, type))) {
    await pause(pieceMs)
    if (turn.state !== 'running') return
    turn.answer += piece
    say(piece)
  }
  turn.state = 'ended'
  noteAnswer(account, memoryId, turn.answer)
  if (script.company) noteCreditQuery(account, script.company)
  // Answers to questions of even length carry an end mark of their own.
  if (isPlain || question.length % 2 === 0) say('[end]')
  if (script.way === 'error') return tell(turn, 'ERROR_PROTOCOL', { message: '回答中断，请稍后重试' })
  if (!isPlain) tell(turn, 'END')
  if (type === 'aidebateopposition') concludeDebate(account, memoryId, script.answer, report)
  if (type === 'secretary') void remind(account, question)
  if (decisionType && !script.pushes) return void startAnalysis(account, memoryId, question)
  const own: Record<number, (data: unknown) => unknown> = {
    [AGENT_SOCKET_TYPES.SELECT_TEAM]: () => teamOptions(account),
    [AGENT_SOCKET_TYPES.BEAN_ORDER]: data => offer(account, memoryId, data),
  }
  for (const { type, data } of script.pushes ?? SAMPLES.filter(({ words }) => words?.test(question)))
    push(account, memoryId, { type, data: own[type]?.(data) ?? data })
  if (script.suggestions) push(account, memoryId, { type: AGENT_SOCKET_TYPES.REPLY_SUGGESTIONS, data: script.suggestions })
}

/** Whoever builds or changes a team while the agent plans with them may choose it there. */
export function offerTeam(account: Account, { name }: WorkTeam): void {
  const { type, memoryId, question = '' } = turnsOf(account).at(-1) ?? {}
  if (type !== 'humanMachine' || !memoryId || question.startsWith('创建项目')) return
  const teams = teamOptions(account)
  const isIt = ({ teamName }: (typeof teams)[number]) => teamName === name
  push(account, memoryId, {
    type: AGENT_SOCKET_TYPES.SELECT_TEAM,
    data: [...teams.filter(isIt), ...teams.filter(team => !isIt(team))],
  })
}

/** Some questions ask for a decision by themselves. */
const guessedDecision = ({ userMessage, type }: Fields): string =>
  textOf(type).startsWith('longConversation') && /该不该|要不要|决策分析/.test(textOf(userMessage)) ? '11' : ''

function begin(account: Account, frame: Fields): Turn {
  const memoryId = textOf(frame.memoryId) || String(Date.now())
  const question = textOf(frame.userMessage)
  const turn: Turn = {
    id: randomUUID(),
    requestId: textOf(frame.requestId),
    memoryId,
    type: textOf(frame.type),
    question,
    report: textOf(frame.report),
    esId: textOf(frame.esId),
    isRepeated:
      frame.deleteLast === true && turnsOf(account).some(asked => asked.memoryId === memoryId && asked.question === question),
    decisionType: textOf(frame.decisionType) || guessedDecision(frame),
    answer: '',
    startedAt: Date.now(),
    state: 'running',
    events: new EventLog(),
  }
  turnsOf(account).push(turn)
  noteQuestion(account, turn.memoryId, turn.question, turn.type, frame.deleteLast === true)
  noteWish(account, turn.memoryId, turn.type, turn.question)
  return turn
}

const isQuestion = ({ protocolVersion, requestId, userMessage, type }: Fields): boolean =>
  protocolVersion === RELIABLE_PROTOCOL &&
  !!textOf(requestId) &&
  !!textOf(userMessage) &&
  CONVERSATION_TYPES.some(known => known === type)

export function serveTurns(socket: WebSocket, account: Account): void {
  const refuse = ({ turnId, requestId }: Fields, payload: string) =>
    line.send({ protocolVersion: RELIABLE_PROTOCOL, eventType: 'CONTROL_ERROR', turnId, requestId, payload }, 'control')

  const follow = (turn: Turn, lastAckEventId?: unknown) => {
    turn.line = line
    for (const event of turn.events.after(textOf(lastAckEventId))) line.send(event, turn.id)
  }
  const cancel = (turn: Turn) => {
    // The phone may not have heard that it is.
    if (turn.state === 'cancelled') return follow(turn)
    turn.line = line
    turn.state = 'cancelled'
    noteAnswer(account, turn.memoryId, turn.answer)
    tell(turn, 'CANCELLED')
  }

  const line: Line = new Line(socket, weatherOf(account), text => {
    const frame = fieldsOf(parseJson(text))
    const turn = turnsOf(account).find(({ id, requestId }) =>
      frame.turnId ? id === frame.turnId : requestId === frame.requestId,
    )
    switch (frame.command) {
      case 'START': {
        // A phone that never heard of its turn asks again, under the same request id.
        if (turn) return follow(turn)
        if (!isQuestion(frame)) return refuse(frame, '请求参数有误')
        const begun = begin(account, frame)
        begun.line = line
        return void answer(account, begun)
      }
      case 'RESUME':
        return turn ? follow(turn, frame.lastAckEventId) : refuse(frame, '任务不存在或已过期')
      case 'CANCEL':
        // The question itself may still be on its way; then it is not answered when it comes.
        if (turn?.state === 'ended') return refuse(frame, '回答已经结束')
        if (turn ?? frame.requestId) return cancel(turn ?? begin(account, frame))
        return refuse(frame, '任务不存在或已过期')
      case 'ACK':
        return turn?.events.acknowledge(textOf(frame.lastAckEventId))
    }
  })
}
