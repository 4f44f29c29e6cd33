import { textOf } from '@/core/answer'
import { DECISION_SCENARIOS, type DecisionScenario } from '@/features/decisions/scenarios'

const THEMES = DECISION_SCENARIOS.filter(({ praise }) => praise)

/** What a decision is praised for, by its kind as key, name or part of the name; else as a decision of life. */
export function decisionEncourageTheme(decisionType: unknown): DecisionScenario {
  const type = textOf(decisionType)
  const known = THEMES.find(({ key, label }) => type === key || type === label)
  return known ?? THEMES.find(({ label }) => type && (label.includes(type) || type.includes(label))) ?? THEMES[0]!
}
