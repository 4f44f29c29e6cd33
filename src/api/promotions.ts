import { fieldsOf, isOk, numberOf, textOf } from '@/core/answer'
import { httpGet } from '@/core/request'

/** A poster that invites to an event. */
export interface Promotion {
  isRead: boolean
  title: string
  picture: string
  /** Where to sign up. */
  address: string
}

/** The newest one for a client record. */
export async function getNewPromotion(clientId: string): Promise<Promotion | undefined> {
  const answer = fieldsOf(await httpGet(`/promotion/getNewPromotion/${encodeURIComponent(clientId)}`, undefined, undefined, true))
  if (!isOk(answer) || !answer.data) return undefined
  const { readStatus, title, url, picUrl } = fieldsOf(answer.data)
  return { isRead: numberOf(readStatus, 1) !== 0, title: textOf(title), picture: textOf(picUrl), address: textOf(url) }
}
