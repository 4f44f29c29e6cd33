import { datePartsOf } from '@/core/dates'
import { translateText } from '@/i18n'
import { formatDateParts } from '@/i18n/dates'

const MINUTE = 60_000
const HOUR = 60 * MINUTE
const DAY = 24 * HOUR

const WEEKDAYS = ['周日', '周一', '周二', '周三', '周四', '周五', '周六']

interface Distance {
  moment: number
  /** In milliseconds; negative for what is still to come. */
  age: number
  /** Midnights between then and now. */
  nights: number
  isThisYear: boolean
}

const midnight = (moment: number): number => new Date(moment).setHours(0, 0, 0, 0)

function distanceOf(moment: number, now: number): Distance {
  // Days of 23 and 25 hours count as days too.
  const nights = Math.round((midnight(now) - midnight(moment)) / DAY)
  return { moment, age: now - moment, nights, isThisYear: new Date(now).getFullYear() === new Date(moment).getFullYear() }
}

const count = (text: string, age: number, unit: number): string => translateText(text, { count: Math.floor(age / unit) })
const weekday = (moment: number): string => translateText(WEEKDAYS[new Date(moment).getDay()]!)
const clock = (moment: number): string => {
  const { hour, minute } = datePartsOf(moment)
  return `${hour}:${minute}`
}
function date({ moment, isThisYear }: Distance, withClock = false): string {
  const { year, month, day, hour, minute } = datePartsOf(moment)
  return formatDateParts({ year: isThisYear ? '' : year, month, day, ...(withClock && { hour, minute }) }, { gap: ' ' })
}

/** Each answers for the times that it can tell, and leaves the others to the next. */
const STEPS = {
  now: ({ age }) => age < MINUTE && translateText('刚刚'),
  minutes: ({ age }) => age < HOUR && count('{count}分钟前', age, MINUTE),
  hours: ({ age }) => age < DAY && count('{count}小时前', age, HOUR),
  week: ({ age }) => age < 7 * DAY && count('{count}天前', age, DAY),
  days: ({ age }) => count('{count}天前', age, DAY),
  today: ({ nights, moment }) => nights === 0 && clock(moment),
  yesterday: ({ nights }) => nights === 1 && translateText('昨天'),
  weekday: ({ nights, moment }) => nights > 1 && nights < 7 && weekday(moment),
  weekdayAndClock: ({ nights, moment }) => nights < 7 && `${weekday(moment)} ${clock(moment)}`,
  date: distance => date(distance),
  dateAndClock: distance => date(distance, true),
} satisfies Record<string, (distance: Distance) => string | false>

const STYLES = {
  /** In lists of conversations. */
  talk: ['now', 'minutes', 'today', 'yesterday', 'weekday', 'date'],
  /** How long ago, however long. */
  age: ['now', 'minutes', 'hours', 'days'],
  /** How long ago, and from a week on the date. */
  recent: ['now', 'minutes', 'hours', 'week', 'date'],
  /** Between the messages of a talk. */
  separator: ['weekdayAndClock', 'dateAndClock'],
} as const satisfies Record<string, readonly (keyof typeof STEPS)[]>

/** When something was, in the words of its place; empty for no moment. `moment` is in milliseconds. */
export function timeLabel(moment: number, style: keyof typeof STYLES, now = Date.now()): string {
  if (!moment) return ''
  const distance = distanceOf(moment, now)
  for (const step of STYLES[style]) {
    const label = STEPS[step](distance)
    if (label) return label
  }
  return ''
}
