import { dataOf, fieldsOf, firstOf, numberOf, numericId, rowsOf, textOf, type Fields, type SuccessRule } from '@/core/answer'
import { httpGet, httpPost } from '@/core/request'
import { session } from '@/core/session'

const DONE: SuccessRule = { zero: true }
const SET = '/personalization/userPersonalizationSet'
const PUSH = '/personalization/userPersonalizationSetPush'

/** What the AI is told about the user. */
export interface PersonalizationSet {
  roles: string
  industry: string
  age: string
  /** Places in the lists of styles and lengths; undefined where nothing was chosen. */
  replyStyle?: number
  replyLength?: number
  customizeList: { category: string; value: string }[]
}

const placeOf = (value: unknown) => (firstOf(value) === undefined ? undefined : numberOf(value, -1))

const getSet = async (): Promise<Fields> =>
  dataOf(await httpGet(`${SET}/get`, { id: session.clientId }, { silent: true, accept: DONE }))

export async function getUserPersonalizationSet(): Promise<PersonalizationSet> {
  const record = await getSet()
  return {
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

/**
 * Silent: whoever changes something tells the user how it went. Whether there is a record is to be asked each time: the answer that
 * told of it may have been lost, or another phone have been first.
 */
async function save(path: string, exists: boolean, fields: Fields): Promise<void> {
  const body = { userId: numericId(session.clientId), ...fields }
  await httpPost(`${path}/${exists ? 'update' : 'create'}`, body, { silent: true, accept: DONE })
}

/** What is not named stays as it is. */
export const savePersonalizationSet = async (change: Partial<PersonalizationSet>): Promise<void> =>
  save(SET, Object.keys(await getSet()).length > 0, change)

/** What the AI may tell the user of, each 1 or 0 under its name; empty before anything was chosen. */
export const getUserPersonalizationSetPush = async (): Promise<Fields> =>
  fieldsOf(dataOf(await httpGet(`${PUSH}/get`, { userId: session.clientId }, { silent: true, accept: DONE })))

export async function savePersonalizationSetPush(flags: Record<string, 0 | 1>): Promise<void> {
  const record = await getUserPersonalizationSetPush()
  const exists = Object.keys(flags).some(name => firstOf(record[name]) !== undefined)
  await save(PUSH, exists, flags)
}
