import type { ParameterValues } from '@/features/decisions/report/parameters'
import { chartPng } from './chartPng'
import type { DecisionCase } from './decisionCases'

const QUARTERS = 12

/** The report of a decision, computed with these values. */
export function decisionReport(decision: DecisionCase, values: ParameterValues) {
  const { revenue, cost } = decision.monthly(values)
  const invested = (values.initial_investment ?? 0) * 1e4
  const profit = revenue - cost
  const months = profit > 0 ? Math.ceil(invested / profit) : 99
  const lossProbability = Math.min(0.95, Math.round(10 * (3 + months * 0.7)) / 1000)
  const secondYear = 12 * (revenue * 1.12 - cost * 1.04)
  const cashChart = '累计现金流'

  return {
    report: {
      executive_summary: decision.advice(months),
      framework_results: {
        swot: { data: decision.swot, summary: decision.swotSummary },
        porters_five_forces: { data: decision.forces, recommendations: [] },
      },
      chart_explanations: {
        [cashChart]: `从投入算起，每格一个季度，共 ${QUARTERS / 4} 年。灰色为尚未收回的投入，蓝色为净收益。`,
      },
    },
    analysisPlan: {
      parameters: decision.parameters,
      search_sources: decision.sources.map(([title, path]) => ({ title, url: `https://news.example.com/${path}` })),
    },
    analyses: {
      risk_matrix: {
        results: {
          data: {
            plot_points: decision.risks.map(({ impact, likelihood }) => ({ x: impact, y: likelihood })),
            ranked_risks: decision.risks.map(risk => ({ ...risk, score: risk.impact * risk.likelihood })),
          },
          summary: decision.riskSummary,
          recommendations: decision.precautions,
        },
      },
      financial_projection: {
        charts: [
          {
            name: cashChart,
            data_b64: chartPng(Array.from({ length: QUARTERS }, (_, quarter) => 3 * (quarter + 1) * profit - invested)),
          },
        ],
        results: {
          assumptions: decision.assumptions,
          parameters_used: values,
          financial_summary: {
            break_even_month: months,
            roi_y1: (100 * 12 * profit) / (invested || 1),
            loss_probability: lossProbability,
            within_budget: invested <= decision.budget,
            initial_investment: invested,
            annual_revenue_y1: 12 * revenue,
            annual_profit_y1: 12 * profit,
            annual_profit_y2: secondYear,
          },
          monte_carlo_summary: `模拟 5000 次：九成情况下，第一年利润在 ${Math.round((12 * profit * 0.6) / 1e4)} 万至 ${Math.round((12 * profit * 1.35) / 1e4)} 万元之间。`,
        },
      },
    },
  }
}
