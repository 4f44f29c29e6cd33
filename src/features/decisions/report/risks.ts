import { firstOf, numberOf, textOf, type Fields } from '@/core/answer'
import { itemsOf, pickRiskNode, recordsOf, textsOf, type DecisionAnalysisResult } from './reportModel'

type RiskBand = 'high' | 'medium' | 'low'

export interface Risk {
  name: string
  /** In the report's own words. */
  level: string
  /** How likely it is times how much it would hurt, each from 1 to 5. */
  score?: number
  band: RiskBand
  impact?: number
  likelihood?: number
}

const LEVEL_TEXTS: Readonly<Record<RiskBand, string>> = { high: '高', medium: '中', low: '低' }

export const bandOf = (score = 0): RiskBand => (score >= 15 ? 'high' : score >= 6 ? 'medium' : 'low')

export function readRisk(risk: Fields): Risk {
  const [impact, likelihood] = [numberOf(risk.impact) || undefined, numberOf(risk.likelihood) || undefined]
  const score = numberOf(risk.score) || (impact && likelihood && impact * likelihood)
  const worded = textOf(risk.level, risk.severity)
  const band = (Object.keys(LEVEL_TEXTS) as RiskBand[]).find(one => worded.includes(LEVEL_TEXTS[one])) ?? bandOf(score)
  return {
    name: textOf(risk.name, risk.label) || '—',
    level: worded || (score ? LEVEL_TEXTS[band] : ''),
    score,
    band,
    impact,
    likelihood,
  }
}

/** What the report says about the risks; undefined when that is nothing. */
export function readRisks(result: DecisionAnalysisResult) {
  const view = pickRiskNode(result)
  if (!view) return undefined
  const listed = recordsOf(view.ranked_risks ?? view.risks)
  const placed =
    view.plot_points ?? view.matrix_points ?? recordsOf(view.risks).filter(risk => firstOf(risk.impact, risk.likelihood))
  const section = {
    hasMatrix: itemsOf(placed).length > 0,
    summary: textOf(view.summary, view.narrative),
    risks: listed.map(readRisk),
    recommendations: textsOf(view.recommendations),
  }
  const isEmpty = !section.hasMatrix && !section.summary && !section.risks.length && !section.recommendations.length
  return isEmpty ? undefined : section
}
