import { fieldsOf, isRecord, jsonOf, listOf, numberOf, textOf, timeOf, type Fields } from '@/core/answer'
import { secondText } from '@/core/dates'
import { translateText } from '@/i18n'

/** A line about an item; it goes where `value` has nothing to say. */
export interface Fact {
  label: string
  /** Stands behind a number. */
  unit?: string
  value(item: Fields): string
}

export const text = (label: string, field: string): Fact => ({ label, value: item => textOf(item[field]) })

/** The name of the company or unit that a field holds. */
export const named = (label: string, ...fields: string[]): Fact => ({
  label,
  value: item => textOf(...fields.map(field => fieldsOf(item[field]).name)),
})

/** "6,800,000": what has five digits or more cannot be read at a glance. Any other text stays. */
const grouped = (text: string): string =>
  /^\d{5,}(\.\d+)?$/.test(text) ? Number(text).toLocaleString('en-US', { maximumFractionDigits: 10 }) : text

/** An amount as the server has it; nothing for 0. */
export const amount = (label: string, field: string, unit = '元'): Fact => ({
  label,
  unit,
  value: item => (Number(item[field]) === 0 ? '' : grouped(textOf(item[field]))),
})

/** One of a few, kept as its place among them; `other` stands for unknown ones, and an item without one has the `usual`. */
export const choice = (label: string, field: string, names: readonly string[], other = '', usual = 0): Fact => ({
  label,
  value: item => translateText(names[numberOf(item[field] ?? usual, -1)] ?? other),
})

/** "2026.05.01", with `time` "2026.05.01 09:30"; a text that names no day as it came. */
export function dayText(value: unknown, time = false): string {
  const moment = timeOf(value)
  const text = moment ? secondText(moment).replaceAll('-', '.') : textOf(value)
  return moment ? text.slice(0, time ? 16 : 10) : text
}

export const moment = (label: string, field: string): Fact => ({ label, value: item => dayText(item[field], true) })

/** A time from one day to another; nothing unless both are known. */
export const days = (label: string, from: string, to: string): Fact => ({
  label,
  value: item => (item[from] && item[to] ? `${dayText(item[from])} — ${dayText(item[to])}` : ''),
})

/** The same for a time that may have a beginning or an end alone. */
export function openDays(label: string, from: string, to: string): Fact {
  const both = days(label, from, to)
  const value = (item: Fields) => {
    const [start, end] = [dayText(item[from]), dayText(item[to])]
    if (start && end) return both.value(item)
    return (start && translateText('{day} 起', { day: start })) || (end && translateText('截至 {day}', { day: end }))
  }
  return { label, value }
}

/** The names in a list, numbered, each on a line of its own. */
export const numbered = (label: string, field: string): Fact => ({
  label,
  value: item =>
    listOf(jsonOf(item[field]))
      .map(entry => textOf(isRecord(entry) ? entry.name : entry))
      .filter(Boolean)
      .map((name, i) => `${i + 1}. ${name}`)
      .join('\n'),
})
