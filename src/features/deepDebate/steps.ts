import { fieldsOf, jsonOf, numberOf, textOf, type Fields } from '@/core/answer'
import { DEBATE_FRAME_FAILURE, DEBATE_FRAME_PROGRESS, DEBATE_FRAME_SUCCESS } from '@/realtime/debateBridgeSocket'

export type DebateOutcome = 'success' | 'cancelled' | 'failure'

/** Something that was said or found out in a deep debate. */
export interface DebateStep {
  taskId: string
  memoryId: string
  /** The debate is over. */
  outcome?: DebateOutcome
  phase: string
  /** What goes on, in the words of the service. */
  label: string
  /** "con" examines what "pro" proposes. */
  side: string
  text: string
  /** The service only tells itself what it does. */
  isInternal: boolean
  /** From 1 on; 0 when the step belongs to none. */
  round: number
  verdict: 'PASS' | 'FAIL' | ''
  /** Verifiers in a row that agree, of as many as have to. */
  passed?: number
  verifiers: number
  /** Two steps with the same key are one. */
  key: string
}

const outcomeOf = (type: number, message: string): DebateOutcome | undefined => {
  if (type === DEBATE_FRAME_SUCCESS) return 'success'
  if (type === DEBATE_FRAME_FAILURE) return message === 'Cancelled' ? 'cancelled' : 'failure'
}

const countOf = (value: unknown): number | undefined => (textOf(value) ? numberOf(value) : undefined)

/** Reads a frame of the service, also one that was stored. */
export function readDebateStep(frame: unknown): DebateStep {
  const { type, data } = fieldsOf(frame)
  const { taskId, memoryId, phase, percent, phaseLabel, message, llmMessage, side, text, errorMessage, ...rest } = fieldsOf(data)
  const extras = fieldsOf(rest.extras)
  const words = textOf(llmMessage, text, errorMessage)
  const isInternal = !textOf(llmMessage) && /[a-z]/i.test(textOf(message)) && !/[\u4E00-\u9FFF]/.test(textOf(message))
  const key = [type, taskId, phase, percent, extras.round_num, extras.verifier_idx, extras.status, words || message]
  return {
    taskId: textOf(taskId),
    memoryId: textOf(memoryId),
    outcome: outcomeOf(numberOf(type), textOf(errorMessage)),
    phase: textOf(phase),
    label: textOf(phaseLabel, isInternal ? '' : message),
    side: textOf(side) || 'pro',
    text: words,
    isInternal,
    round: numberOf(rest.roundsCompleted ?? rest.rounds ?? extras.round_num),
    verdict: (['PASS', 'FAIL'] as const).find(verdict => verdict === textOf(extras.verdict).toUpperCase()) ?? '',
    passed: countOf(extras.passed_so_far) ?? countOf(extras.passed_count),
    verifiers: numberOf(extras.num_verifiers),
    key: key.map(part => textOf(part)).join('|'),
  }
}

/** What was said in a debate, as the history of its conversation keeps it: in lists of frames, the longest of which counts. */
export function stepsInHistory(records: readonly Fields[], taskId: string): DebateStep[] {
  const transcripts = records.flatMap(record =>
    [jsonOf(record.debateTranscripts)].flat().map(entry => {
      const transcript = jsonOf(entry)
      const { frames, taskId: own } = fieldsOf(transcript)
      const owner = textOf(own, record.taskId, fieldsOf(jsonOf(record.data)).taskId)
      const list = Array.isArray(transcript) ? transcript : jsonOf(frames)
      return owner === taskId && Array.isArray(list) ? list : []
    }),
  )
  const longest = transcripts.reduce((best, list) => (list.length >= best.length ? list : best), [])
  return longest.filter(frame => numberOf(fieldsOf(frame).type) === DEBATE_FRAME_PROGRESS).map(readDebateStep)
}

export interface DebateProgress {
  round: number
  label: string
  passed: number
  target: number
}

const TARGET = 5

/** How far a debate has come. */
export function debateProgress(steps: readonly DebateStep[]): DebateProgress {
  const progress = { round: 1, label: '', passed: 0, target: TARGET }
  for (const { round, label, phase, passed, verifiers, outcome } of steps) {
    progress.round = round || progress.round
    if (outcome) continue
    progress.label = label || progress.label
    if (phase === 'verify_result') progress.passed = passed ?? 0
    else if (phase === 'round_summary') progress.passed = passed ?? progress.passed
    else continue
    progress.target = verifiers || progress.target
  }
  return progress
}
