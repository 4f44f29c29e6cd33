import { currentLocale, isEnglish } from '.'

const MONTHS = ['Jan', 'Feb', 'Mar', 'Apr', 'May', 'Jun', 'Jul', 'Aug', 'Sep', 'Oct', 'Nov', 'Dec']

/** What the parts of a moment are called, from the year to the minute. */
export function momentPartNames(): string[] {
  const names = new Intl.DisplayNames(currentLocale.value, { type: 'dateTimeField' })
  return ['year', 'month', 'day', 'hour', 'minute'].map(part => names.of(part) ?? '')
}

type Part = number | string | null

interface DateParts {
  year?: Part
  month?: Part
  day?: Part
  hour?: Part
  minute?: Part
  second?: Part
}

/**
 * A date in the current language, from the parts that are given. In Chinese `gap` stands between date and time; in English
 * nobody reads seconds.
 */
export function formatDateParts({ year, month, day, hour, minute, second }: DateParts, { gap = '' } = {}): string {
  const given = (...parts: (Part | undefined)[]) => parts.filter(part => part !== undefined && part !== null && part !== '')
  const time = given(hour, minute).length === 2 ? given(hour, minute, isEnglish() ? '' : second).join(':') : ''
  if (isEnglish()) {
    const date = given(MONTHS[Number(month) - 1] ?? month, Number(day) || day).join(' ')
    return given(given(date, year).join(', '), time).join(' ')
  }
  const date = [
    ...given(year).map(part => `${part}年`),
    ...given(month).map(part => `${part}月`),
    ...given(day).map(part => `${part}日`),
  ]
  return given(date.join(''), time).join(gap)
}
