import { fieldsOf, firstOf, numberOf, textOf, type Fields } from '@/core/answer'
import { primaryToolNode, recordsOf, resolveAnalysisPlan, type DecisionAnalysisResult } from './reportModel'

/** An assumption that the user can change. */
export interface AnalysisParameter {
  /** The server's name for it. */
  key: string
  label: string
  unit: string
  min: number
  max: number
  /** 0 allows any value. */
  step: number
  /** The value with which the report was computed. It may lie between two steps, and stays so until the user moves it. */
  value: number
  /** What the service would take by itself. */
  usual: number
}
/** Values by the keys of their parameters. */
export type ParameterValues = Readonly<Record<string, number>>

/** Large numbers are read in groups of three digits. */
export const amountText = (value: unknown, unit?: unknown): string =>
  [typeof value === 'number' ? value.toLocaleString('en-US', { maximumFractionDigits: 10 }) : textOf(value), textOf(unit)]
    .filter(Boolean)
    .join(' ')

const isNumber = (value: unknown): boolean => !Number.isNaN(numberOf(value, NaN))

const usedBy = (result: DecisionAnalysisResult): Fields => fieldsOf(primaryToolNode(result)?.results.parameters_used)

export function parametersOf(result: DecisionAnalysisResult): AnalysisParameter[] {
  const used = usedBy(result)
  return recordsOf(resolveAnalysisPlan(result).parameters).flatMap(given => {
    const names = [given.name, given.key, given.label].map(name => textOf(name)).filter(Boolean)
    if (!names.length) return []
    const min = numberOf(given.min)
    const known = [...names.map(name => used[name]), given.default, given.value, given.current].find(isNumber)
    const value = numberOf(known, min)
    const usual = numberOf(given.default, min)
    return {
      key: names[0]!,
      label: textOf(given.label, ...names),
      unit: textOf(given.unit),
      // The service may have computed with more than it allows, or name no end.
      min: Math.min(min, value, usual),
      max: Math.max(numberOf(given.max, Math.max(100, 2 * value)), value, usual),
      step: numberOf(given.step, 1),
      value,
      usual,
    }
  })
}

/** What was taken for granted otherwise than in another report, from there to here. */
export const changedParameters = (result: DecisionAnalysisResult, before: DecisionAnalysisResult): string[] =>
  parametersOf(result).flatMap(({ key, label, value, unit }) => {
    const known = parametersOf(before).find(other => other.key === key)
    return known && known.value !== value ? `${label} ${amountText(known.value)} → ${amountText(value, unit)}` : []
  })

/** These name the server that has computed the report, not an assumption of it. */
const EXCLUDED_PARAMETER_KEYS = ['endpoint', 'serverIp', 'server_ip']

/** The values with which a report was computed; undefined when it does not say. */
export function versionParameterValues(result: DecisionAnalysisResult): ParameterValues | undefined {
  const planned = parametersOf(result).map(({ key, value }) => [key, value] as const)
  const others = [fieldsOf(result.parameters), usedBy(result)].map(values =>
    Object.entries(values)
      .filter(([key, value]) => !EXCLUDED_PARAMETER_KEYS.includes(key) && firstOf(value) !== undefined && isNumber(value))
      .map(([key, value]) => [key, numberOf(value)] as const),
  )
  const entries = [planned, ...others].find(({ length }) => length)
  return entries && Object.fromEntries(entries)
}

/** Apart from what is lost when numbers are written down. */
const isSameNumber = (a: number, b = NaN): boolean => Math.abs(a - b) <= Math.max(1e-4, 1e-6 * Math.max(Math.abs(a), Math.abs(b)))

/** Whether the wanted values are those of a report, which may know more of them. */
export function sameParameterValues(wanted: ParameterValues, known: ParameterValues = {}): boolean {
  const entries = Object.entries(wanted)
  return entries.length > 0 && entries.every(([key, value]) => Object.hasOwn(known, key) && isSameNumber(value, known[key]))
}
