import { fieldsOf, isOk, numberOf, textOf } from '@/core/answer'
import { localTime } from '@/core/dates'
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
  const answer = fieldsOf(
    await httpGet(`/promotion/getNewPromotion/${encodeURIComponent(clientId)}`, undefined, { silent: true }),
  )
  if (!isOk(answer) || !answer.data) return undefined
  const { readStatus, title, url, picUrl } = fieldsOf(answer.data)
  return { isRead: numberOf(readStatus, 1) !== 0, title: textOf(title), picture: textOf(picUrl), address: textOf(url) }
}

/** A text that the operator of the app has published: agreements and the like. */
interface PromotionArticle {
  title: string
  /** HTML. */
  content: string
  time: string
}

/** By its `id` or its `title`. Silent: whoever shows it tells when it does not come. */
export async function getPromotionArticle(wanted: { id?: string; title?: string }): Promise<PromotionArticle> {
  const answer = fieldsOf(await httpGet('/promotion/article/get', wanted, { silent: true }))
  if (answer.code !== 0 || !answer.data) throw answer
  const { title, content, updateTime, createTime } = fieldsOf(answer.data)
  return { title: textOf(title), content: textOf(content), time: localTime(updateTime, createTime) }
}
