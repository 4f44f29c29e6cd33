import { DECISION_SCENARIOS } from './scenarios'

/** What a report of the decision service is about, by its type from 2 to 9; empty for any other file. */
export const decisionReportTypeLabel = (type: number): string =>
  (type > 1 && DECISION_SCENARIOS.find(({ code }) => code === type + 10)?.label) || ''

/** The addresses of reports name their type; 0 where there is none. */
export const decisionTypeFromUrl = (address: string): number => Number(/[?&]type=(\d+)/.exec(address)?.[1] ?? 0)
