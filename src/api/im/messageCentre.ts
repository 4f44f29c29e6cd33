import { dataOf, fieldsOf, isRecord, numberOf, parseJson, rowsOf, textOf, type Fields } from '@/core/answer'
import { localTime } from '@/core/dates'
import { httpGet, httpPut } from '@/core/request'

interface Page {
  pageNum: number
  pageSize: number
}

const ask = (path: string): Promise<unknown> => httpGet(path, undefined, { silent: true, accept: true })
const page = async (path: string, query: Page): Promise<Fields[]> =>
  rowsOf(await httpGet(path, query, { silent: true, accept: { zero: true } }))

/** What waits to be read in each of the centres. */
export async function getMessageNoReadCount(): Promise<{ system: number; platform: number; silentFriend: number }> {
  const counts = dataOf(await ask('/client/message/platform/statistics'))
  const { systemNoReadCount, platformNoReadCount, silentFriendNoReadCount } = counts
  return {
    system: numberOf(systemNoReadCount),
    platform: numberOf(platformNoReadCount),
    silentFriend: numberOf(silentFriendNoReadCount),
  }
}

/** An announcement of the company that runs the app. */
interface PlatformMessage {
  id: string
  name: string
  sendTime: string
  isUnread: boolean
  /** HTML in UTF-8, as Base64. */
  content: string
}

export const getPlatformMessageList = async (query: Page): Promise<PlatformMessage[]> =>
  (await page('/client/message/platform', query)).map(row => ({
    id: textOf(row.id),
    name: textOf(row.name),
    sendTime: localTime(row.sendTime),
    isUnread: numberOf(row.readStatus, 1) === 0,
    content: textOf(row.content),
  }))

export const markMessageAsRead = (id: string): Promise<unknown> =>
  httpPut(`/client/message/platform/read/${encodeURIComponent(id)}`, undefined, { silent: true })

/** The system has finished something for the user, or needs them. */
export interface SystemNotice {
  id: string
  businessType: number
  content: string
  sendTime: string
  buttonText: string
  isUnread: boolean
  /** Names the page that the notice leads to, with what that page needs. */
  pageCode: string
  pageParams: Fields
}

const readNotice = (row: Fields): SystemNotice => ({
  id: textOf(row.id),
  businessType: numberOf(row.businessType),
  content: textOf(row.content),
  sendTime: localTime(row.sendTime),
  buttonText: textOf(row.buttonText),
  isUnread: numberOf(row.readStatus, 1) === 0,
  pageCode: textOf(row.pageCode),
  pageParams: isRecord(row.pageParams) ? row.pageParams : fieldsOf(parseJson(textOf(row.pageParams))),
})

export const getSystemNotificationList = async (query: Page): Promise<SystemNotice[]> =>
  (await page('/client/system/notices', query)).map(readNotice)

/** The listed notice with all that the server knows of it. */
export async function getSystemNotificationDetail(notice: SystemNotice): Promise<SystemNotice> {
  return readNotice({ ...notice, ...dataOf(await ask(`/client/system/notices/${encodeURIComponent(notice.id)}`)) })
}

/** Nothing calls these three yet. */
export const getSystemNotificationUnreadCount = async (): Promise<number> =>
  numberOf(fieldsOf(await ask('/client/system/notices/unread-count')).data)

export const getSystemMessageList = (query: object): Promise<unknown> =>
  httpGet('/client/system/messages', query, { silent: true })
export const batchMarkSystemMessageAsRead = (body: object): Promise<unknown> =>
  httpPut('/client/system/messages/batch/read', body, { silent: true })
