import { dataOf, fieldsOf, firstOf, numberOf, rowsOf, textOf, type Fields, type SuccessRule } from '@/core/answer'
import { httpGet, httpPost } from '@/core/request'
import { session } from '@/core/session'

const DONE: SuccessRule = { zero: true }
const SET = '/personalization/userPersonalizationSet'
const PUSH = '/personalization/userPersonalizationSetPush'

/** What the AI is told about the user. */
export interface PersonalizationSet {
  /** Something is stored of it. */
  exists: boolean
  roles: string
  industry: string
  age: string
  /** Places in the lists of styles and lengths; undefined where nothing was chosen. */
  replyStyle?: number
  replyLength?: number
  customizeList: { category: string; value: string }[]
}

const placeOf = (value: unknown) => (firstOf(value) === undefined ? undefined : numberOf(value, -1))

export async function getUserPersonalizationSet(): Promise<PersonalizationSet> {
  const record = dataOf(await httpGet(`${SET}/get`, { id: session.clientId }, { silent: true, accept: DONE }))
  return {
    exists: Object.keys(record).length > 0,
    roles: textOf(record.roles),
    industry: textOf(record.industry),
    age: textOf(record.age),
    replyStyle: placeOf(record.replyStyle),
    replyLength: placeOf(record.replyLength),
    customizeList: rowsOf(record.customizeList).map(entry => ({
      category: textOf(entry.category),
      value: textOf(entry.value),
    })),
  }
}

/** Silent: whoever changes something tells the user how it went. */
async function save(path: string, exists: boolean, fields: Fields): Promise<void> {
  const body = { userId: Number(session.clientId), ...fields }
  await httpPost(`${path}/${exists ? 'update' : 'create'}`, body, { silent: true, accept: DONE })
}

/** What is not named stays as it is. */
export const savePersonalizationSet = (exists: boolean, change: Partial<Omit<PersonalizationSet, 'exists'>>): Promise<void> =>
  save(SET, exists, change)

/** What the AI may tell the user of, each 1 or 0 under its name; empty before anything was chosen. */
export const getUserPersonalizationSetPush = async (): Promise<Fields> =>
  fieldsOf(dataOf(await httpGet(`${PUSH}/get`, { userId: session.clientId }, { silent: true, accept: DONE })))

export const savePersonalizationSetPush = (exists: boolean, flags: Record<string, 0 | 1>): Promise<void> =>
  save(PUSH, exists, flags)
