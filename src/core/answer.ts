/** A record of the JSON that the server answers with. Which fields it fills differs from path to path. */
export type Fields = Record<string, unknown>

export const isRecord = (value: unknown): value is Fields => typeof value === 'object' && value !== null && !Array.isArray(value)

/** The value as a record; anything else, null and lists included, as an empty one. */
export const fieldsOf = (value: unknown): Fields => (isRecord(value) ? value : {})

/** What an answer brings, as a record. */
export const dataOf = (answer: unknown): Fields => fieldsOf(fieldsOf(answer).data)

/** The first value that says something: not absent, not null and not an empty text. */
export const firstOf = (...values: unknown[]): unknown =>
  values.find(value => value !== undefined && value !== null && value !== '')

/** The first value that says something, as trimmed text; else the empty text. */
export const textOf = (...values: unknown[]): string => {
  const value = firstOf(...values)
  return value === undefined || typeof value === 'object' ? '' : String(value).trim()
}

/** The same, for servers that write "null" and "undefined" as texts; these count as empty. */
export const cleanText = (...values: unknown[]): string => {
  const text = textOf(...values)
  return text === 'null' || text === 'undefined' ? '' : text
}

/** The named fields of a record as trimmed texts, empty where it says nothing. */
export const textFields = <Name extends string>(record: object, names: readonly Name[]): Record<Name, string> =>
  Object.fromEntries(names.map(name => [name, textOf((record as Fields)[name])])) as Record<Name, string>

/** The first value that says something, as a number; what is no finite number counts as `fallback`. */
export const numberOf = (value: unknown, fallback = 0): number => {
  const number = typeof value === 'string' && !value.trim() ? NaN : Number(value ?? NaN)
  return Number.isFinite(number) ? number : fallback
}

/** An id as a number, for requests that want one; where a number cannot hold it, it stays a text. */
export type NumericId = string | number
export const numericId = (id: unknown): NumericId => {
  const text = textOf(id)
  return String(Number(text)) === text && Number.isSafeInteger(Number(text)) ? Number(text) : text
}

/** Whether a flag is set, as which servers write true, 1 and their texts. */
export const isSet = (flag: unknown): boolean => flag === true || flag === 'true' || numberOf(flag) === 1

/**
 * A moment in milliseconds; 0 when the value names none. The server writes local times as "2026-03-02 09:30:00", some moments with a
 * time zone, others in milliseconds or, with ten digits, in seconds.
 */
export function timeOf(value: unknown): number {
  const text = textOf(value)
  if (typeof value === 'number' || /^(?:0|-?\d{10,13})$/.test(text)) {
    const moment = Number(value) || 0
    return moment >= 1e9 && moment < 1e10 ? moment * 1000 : moment
  }
  // With "-" a date without a time would be read as one of Greenwich, and some phones read no time behind it.
  const local = text
    .replaceAll('-', '/')
    .replace(/\.\d+$/, '')
    .replace(/^\d+\/\d+$/, '$&/1')
  return new Date(text.includes('T') ? text : local).getTime() || 0
}

export interface SuccessRule {
  /** `code` 0 counts too. */
  zero?: boolean
  /** `success` true, `status` 200 and `ActionStatus` "OK" count too. */
  flags?: boolean
  /** An answer without any `code` counts too. */
  absent?: boolean
  /** A `code` written as text doesn't count. */
  strict?: boolean
}

/** Whether an answer tells of success. Without a rule only a `code` of 200 does, as number or as text. */
export function isOk(answer: unknown, { zero, flags, absent, strict }: SuccessRule = {}): boolean {
  const { code, success, status, ActionStatus } = fieldsOf(answer)
  if (flags && (success === true || status === 200 || ActionStatus === 'OK')) return true
  if (code === undefined || code === null || code === '') return !!absent
  const number = strict ? code : Number(code)
  return number === 200 || (!!zero && number === 0)
}

/** The answer when it tells of success; any other is thrown, as the request layer throws refusals. */
export function accepted(answer: unknown, rule?: SuccessRule): unknown {
  if (!isOk(answer, rule)) throw answer
  return answer
}

/**
 * Whether a failure is what the server has answered, as that the session has ended. Any other leaves open what it has done, also the
 * word of a server that broke down over it.
 */
export function isAnswered(failure: unknown): boolean {
  const { code, statusCode } = fieldsOf(failure)
  return code !== undefined || Math.floor(Number(statusCode) / 100) === 4
}

/** The record that an answer brings, which may lie under a name of its own. Throws an answer that brings none. */
export function foundRecord(answer: unknown, ...names: string[]): Fields {
  const data = dataOf(answer)
  const record = names.map(name => data[name]).find(isRecord) ?? data
  if (!Object.keys(record).length) throw answer
  return record
}

/**
 * The server's word to the user: the first usable `msg` or `message` of an answer, of its `data`, or of the `data` of its
 * `response`; answers of the chat service name it otherwise.
 */
export function answerMessage(
  answer: unknown,
  fallback = '',
  order: readonly string[] = ['msg', 'message', 'ErrorInfo', 'ErrorDisplay'],
): string {
  const record = fieldsOf(answer)
  for (const source of [record, fieldsOf(record.data), fieldsOf(fieldsOf(record.response).data)]) {
    for (const field of order) {
      const text = cleanText(source[field])
      if (text) return text
    }
  }
  return fallback
}

const LIST_FIELDS = ['rows', 'list', 'records', 'content', 'items', 'result', 'GroupIdList', 'data']

/** The list of an answer, of its `data` or of its `result`, wherever the server put it; empty when there is none. */
export function listOf(answer: unknown): unknown[] {
  if (Array.isArray(answer)) return answer
  const record = fieldsOf(answer)
  const inner = isRecord(record.data) ? record.data : record.result
  return LIST_FIELDS.map(field => record[field]).find(Array.isArray) ?? (inner ? listOf(inner) : [])
}

/** The records of such a list; what is none there is left out. */
export const rowsOf = (answer: unknown): Fields[] => listOf(answer).filter(isRecord)

/** The value that a JSON text stands for; undefined when it is none. */
export function parseJson(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}

/** A value that the server sends as it is or written out as JSON. */
export const jsonOf = (value: unknown): unknown => (typeof value === 'string' ? parseJson(value) : value)

/** The texts of a list, of the JSON text of one, or of one text joined by commas; blank ones are dropped. */
export function splitTexts(value: unknown): string[] {
  const text = textOf(value)
  const stored = text.startsWith('[') ? parseJson(text) : value
  return (Array.isArray(stored) ? stored : text.split(',')).map(entry => textOf(entry)).filter(Boolean)
}
