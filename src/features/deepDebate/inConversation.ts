import { watch } from 'vue'
import { RECORD_TYPES } from '@/api/conversations'
import { fieldsOf, jsonOf, textOf, type Fields } from '@/core/answer'
import { splitThinkResult } from '@/features/answers/answerText'
import { storedAnswer } from '@/features/conversation/stored/storedMessages'
import { keepUntilTaken } from '@/features/conversation/stored/keptTurns'
import { startTurn } from '@/features/conversation/turn'
import type { Activity, Answerer, Conversation, ConversationRules, Message, Part } from '@/features/conversation/types'
import { parseUserMessage } from '@/features/conversation/userMessage'
import { DEBATE_FRAME_SUCCESS } from '@/realtime/debateBridgeSocket'
import { isRunning, resumeDeepDebate, shownDebate, startDeepDebate, stopDeepDebate, type DeepDebate } from './debates'
import { forgetDebate, keptDebates } from './keptDebates'
import { debateProgress, readDebateStep, stepsInHistory, type DebateStep } from './steps'

declare module '@/features/conversation/types' {
  interface Parts {
    deepDebate: { debate: DeepDebate }
    /** Stands over the report that a debate has brought. */
    debateReport: { rounds: number }
  }
}

/** What has come of a debate; nothing when it has failed. */
function reportParts(steps: readonly DebateStep[]): Part[] {
  const report = steps.find(({ outcome }) => outcome === 'success')
  if (!report) return []
  return [
    { kind: 'debateReport', rounds: debateProgress(steps).round },
    { kind: 'answer', ...splitThinkResult(report.text) },
  ]
}

/** The debate goes on in the conversation, whatever else is said there, and leaves its report under its card. */
function attach(debate: DeepDebate, message: Message, conversation: Conversation): void {
  if (!isRunning(debate)) return
  const activity: Activity = {
    message,
    stop({ leaveRunning = false } = {}) {
      // An answer that was asked for meanwhile goes first.
      const isAlone = [...conversation.activities].every(other => other === activity || !other.stop)
      if (leaveRunning || !isAlone) return
      stopDeepDebate(debate)
      return false
    },
  }
  const end = conversation.begin(activity)
  const settle = () => {
    end()
    message.parts.push(...reportParts(debate.steps))
  }
  watch(() => isRunning(debate), settle, { once: true, flush: 'sync' })
}

/** Lets agents argue about the question. */
export const debateQuestion: Answerer = ({ text, draft }, sink, conversation) => {
  const isTaken = keepUntilTaken(conversation, { ...sink.turn.question?.sent, text, isDebated: true }, sink.turn)
  sink.begin(() => {
    const debate = startDeepDebate(conversation.id, draft?.text.trim() || text.trim(), text)
    watch(() => debate.taskId || debate.status === 'cancelled', isTaken, { once: true, flush: 'sync' })
    sink.add({ kind: 'deepDebate', debate })
    attach(debate, sink.message, conversation)
    sink.end()
  })
  return () => undefined
}

/** Begins a debate that came to nothing once more, in its place. */
export function retryDebate(debate: DeepDebate, message: Message, conversation: Conversation): void {
  const text = conversation.turnOf(message)?.question?.sent?.text ?? debate.topic
  forgetDebate(debate)
  startTurn(conversation, { text, draft: parseUserMessage(text), isRepeated: true }, { answer: debateQuestion }, message)
}

/** Shows the debates that the server tells nothing of: those that ran when the app was closed go on, others have failed. */
export async function resumeDebatesOf(conversation: Conversation): Promise<void> {
  const isShown = (taskId: string) =>
    conversation.messages.some(({ parts }) => parts.some(part => part.kind === 'deepDebate' && part.debate.taskId === taskId))
  for (const known of keptDebates().reverse()) {
    if (known.memoryId !== conversation.id || known.status === 'success' || isShown(known.taskId)) continue
    const debate = await resumeDeepDebate(known)
    if (isShown(known.taskId)) continue
    const isTopic = (part: Part) => part.kind === 'text' && part.text === known.topic
    const turn = conversation.turns.findLast(({ question }) => question?.parts.some(isTopic)) ?? conversation.lastTurn
    if (turn.state === 'unheard') turn.state = 'over'
    attach(debate, turn.add({ parts: [{ kind: 'deepDebate', debate }] }, 0), conversation)
  }
}

/** The agent's word that a debate has ended; the report that follows says it better. */
const announcesReport = (record: Fields, next?: Fields): boolean =>
  textOf(record.content) === '深度研究完成' && Number(next?.type) === RECORD_TYPES.researchReport

function storedDebate(record: Fields, index: number, all: readonly Fields[]): Part[] {
  const data = fieldsOf(jsonOf(record.data))
  const taskId = textOf(data.taskId, record.taskId)
  const report = readDebateStep({
    type: DEBATE_FRAME_SUCCESS,
    data: { ...data, text: textOf(data.text, record.content), taskId },
  })
  if (!report.text) return []
  const steps = [...stepsInHistory(all, taskId), report]
  const question = textOf(all.slice(0, index).findLast(({ role }) => role === 'USER')?.content)
  const topic = parseUserMessage(question).text || question
  const debate = shownDebate({ taskId, memoryId: '', topic, status: 'success' }, steps)
  return [...(taskId ? [{ kind: 'deepDebate' as const, debate }] : []), ...reportParts(steps)]
}

export const DEEP_DEBATE_RECORDS: ConversationRules['records'] = {
  [RECORD_TYPES.plainAnswer]: (record, index, all) => (announcesReport(record, all[index + 1]) ? [] : storedAnswer(record)),
  [RECORD_TYPES.researchReport]: storedDebate,
}
