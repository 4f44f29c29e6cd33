import { addLocale, delocalize, format, getFormatDateInfo, getLocale } from 'numfmt'
import numerals from 'nzh/cn'

const CHINA = 'zh-CN'
const china = getLocale(CHINA)!
// Before the short name of a day, formats write "周" themselves.
addLocale({ ...china, ddd: china.dddd.map(day => day.slice(-1)) as typeof china.ddd }, CHINA)

/** From here on numbers without a format of their own end in "E+11" in office programs, which show them whole when the cell is pressed. */
const FIRST_LONG = 1e11
/** Longer ones have lost digits in the workbook already. */
const MOST_DIGITS = 1e15
const DAYS_TO_1904 = 1462

function readFormat(pattern: string) {
  // In Chinese programs "!" does what "\" does elsewhere.
  const known = pattern.replace(/上午\/下午/g, 'AM/PM').replace(/("[^"]*"|[\\_*].)|!(?=.)/g, (_, other) => other ?? '\\')
  // The country of a currency changes nothing but its sign.
  const code = delocalize(known.replace(/(\[\$[^\]-]+)-[^\]]*/g, '$1').replace(/^@$/, 'General'), CHINA)
  const { type, year, month, day } = getFormatDateInfo(code)
  return {
    code,
    isDate: type !== 'none',
    hasDays: year || month || day,
    isGeneral: /general/i.test(code),
    /** Names of months and days are English, unless the format asks for others. */
    locale: /[dm]{3}|am\/pm/i.test(pattern) && !pattern.includes('[$-F') ? 'en' : CHINA,
    /** The kind of Chinese numerals: of texts (1) or of contracts (2). */
    numerals: /\[DBNum([12])\]/i.exec(code)?.[1],
  }
}

const formats = new Map<string, ReturnType<typeof readFormat>>()

function inNumerals(text: string, kind: string, isDate: boolean): string {
  const say = (number: string) =>
    kind === '2' ? numerals.encodeB(number) : numerals.encodeS(number, { tenMin: isDate }).replace(/零/g, /* sent */ '〇')
  // Years are read digit by digit.
  return text.replace(/\d+(?:\.\d+)?/g, number =>
    isDate && number.length === 4 ? Array.from(number, say).join('') : say(number).replace(/点/, '.'),
  )
}

/** What a number looks like in a Chinese office program; without a format where that is unknown. Old Macs count the days from 1904. */
export function numberText(value: number, pattern: string, since1904 = false): string {
  try {
    const known = formats.get(pattern) ?? readFormat(pattern)
    formats.set(pattern, known)
    const { isDate, isGeneral, locale, numerals } = known
    const isLong = isGeneral && Math.abs(value) >= FIRST_LONG && Math.abs(value) < MOST_DIGITS
    const code = isLong ? known.code.replace(/general/i, Number.isInteger(value) ? '0' : '0.00') : known.code
    // Amounts in 万 are made with a "%" on a second line, which cells do not show.
    const textOf = (number: number) => format(code, number, { locale }).replace(/\s*\n%$/, '')
    const text = textOf(since1904 && known.hasDays ? value + DAYS_TO_1904 : value)
    // Some formats, or rules beside them, tell by a colour alone what is owed, and colours are not shown.
    if (value < 0 && /[1-9]/.test(text) && text === textOf(-value)) return `-${text}`
    return numerals && (isDate || isGeneral) ? inNumerals(text, numerals, isDate) : text
  } catch {
    return numberText(value, 'General')
  }
}
