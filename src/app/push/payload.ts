import { fieldsOf, firstOf, isRecord, jsonOf, parseJson, textOf, type Fields } from '@/core/answer'
import { pageUrl } from '@/platform/pages'

/** What a tapped notification says: a page to open, or a person to chat with. */
export type PushPayload = Fields

/** The only fields of a notification that reach the page. */
const PAGE_QUERY_KEYS = [
  'messageid',
  'messageId',
  'id',
  'userId',
  'userID',
  'targetId',
  'executeTaskId',
  'taskId',
  'conversationID',
  'name',
  'avatar',
]

/** The person that a payload names, under any of three names. */
export const pushUserId = ({ userId, userID, targetId }: PushPayload): string => textOf(userId, userID, targetId)

/** The page that a payload names, with a leading "/"; empty when it names none. */
export function resolvePushTargetPage({ targetPage, page }: PushPayload): string {
  const path = textOf(targetPage, page)
  return path && !path.startsWith('/') ? `/${path}` : path
}

const leadsSomewhere = (payload: PushPayload = {}): boolean => !!(resolvePushTargetPage(payload) || pushUserId(payload))

const carrierOf = ({ extra, extraMap, userInfo }: Fields): unknown => firstOf(extra, extraMap, userInfo)

/** A click result as a record, with a payload that hides under `data` or in `extraMap` brought to the top. */
export function normalizeAliyunPushClickResult(result: unknown): Fields | undefined {
  const record = jsonOf(result)
  if (!isRecord(record)) return undefined
  const data = fieldsOf(record.data)
  if (leadsSomewhere(data) || carrierOf(data)) return data
  return { ...record, ...(typeof record.extraMap === 'string' && parseAliyunPushExtra(record.extraMap)) }
}

/** The payload inside a carrier: a record, its JSON text, either of them wrapped once more, or the bare id of a person. */
export function parseAliyunPushExtra(carrier: unknown): PushPayload | undefined {
  if (!carrier) return undefined
  const record = jsonOf(carrier)
  if (record === undefined) return { userId: carrier }
  if (!isRecord(record)) return undefined
  if (leadsSomewhere(record)) return record
  const wrapped = firstOf(record.value, record.payload) ?? record
  if (typeof wrapped !== 'string') return isRecord(wrapped) ? wrapped : undefined
  const parsed = parseJson(wrapped)
  return isRecord(parsed) ? parsed : { userId: wrapped }
}

export function resolveAliyunPushPayload(click: unknown): PushPayload | undefined {
  const result = normalizeAliyunPushClickResult(click)
  if (!result) return undefined
  return [parseAliyunPushExtra(carrierOf(result)), parseAliyunPushExtra(result)].find(leadsSomewhere)
}

/** The address of the page that a payload names, with what it may know. */
export function buildPushPageUrl(payload: PushPayload): string {
  const [path = '', ownQuery] = resolvePushTargetPage(payload).split('?')
  const query = Object.entries(payload)
    .filter(([key, value]) => PAGE_QUERY_KEYS.includes(key) && firstOf(value) !== undefined)
    .map(([key, value]) => [key, typeof value === 'object' ? JSON.stringify(value) : String(value)])
  const url = pageUrl(path, Object.fromEntries(query))
  return ownQuery ? `${url}${query.length ? '&' : '?'}${ownQuery}` : url
}
