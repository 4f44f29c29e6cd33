import type { DebateStep } from '@/features/deepDebate/steps'

/** Success is told by the page, and the conclusion that was accepted comes once more as the last word. */
const isRepeated = ({ phase, side, round, text }: DebateStep, later: readonly DebateStep[]): boolean =>
  side === 'pro' &&
  phase === 'accept' &&
  later.some(step => step.side === 'pro' && step.phase === 'done' && step.round === round && step.text === text)

/** What is worth reading of a debate. */
export const speechesOf = (steps: readonly DebateStep[]): DebateStep[] =>
  steps.filter(
    (step, i) =>
      !step.isInternal && !['success', 'cancelled'].includes(step.outcome ?? '') && !isRepeated(step, steps.slice(i + 1)),
  )

const PRO: Record<string, string> = {
  initial_proposal: '生成初始方案',
  self_refine: '自优化改进方案',
  modify: '自优化改进方案',
  accept: '研究结论已通过',
  done: '研究完成',
}
const CON: Record<string, string> = {
  bug_report: '问题汇总',
  round_summary: '本轮结论',
  verify_running: '验证进行中',
}

/** What a side does in a step. */
export const deedOf = ({ side, phase }: DebateStep): string | undefined =>
  side === 'con' ? (CON[phase] ?? '验证结果') : PRO[phase]
