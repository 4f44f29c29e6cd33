import { dataOf, fieldsOf, isOk, numberOf, rowsOf, textOf, type Fields } from '@/core/answer'
import { httpDelete, httpGet, httpPost, httpPut } from '@/core/request'

/** A business item as lists show it. */
export interface CareerItem {
  id: string
  itemType: string
  name: string
  thumbnailPath: string
  videoPath: string
  /** Who published it; absent when the server does not tell. */
  userInfo?: { avatar: string; userName: string }
  likeCount: number
  isLike: boolean
  status: number
}

function careerItemOf(row: Fields): CareerItem {
  const user = fieldsOf(row.userInfo)
  return {
    id: textOf(row.id),
    itemType: textOf(row.itemType),
    name: textOf(row.name),
    thumbnailPath: textOf(row.thumbnailPath),
    videoPath: textOf(row.videoPath),
    ...(row.userInfo ? { userInfo: { avatar: textOf(user.avatar), userName: textOf(user.userName) } } : {}),
    likeCount: numberOf(row.likeCount),
    isLike: row.isLike === true,
    status: numberOf(row.status),
  }
}

export interface CareerItemQuery {
  pageNum: number
  pageSize: number
  itemType?: string
  name?: string
  status?: number
}

/** The rows as the server sends them. Lists answer with `code` 0; anything else is a failure. */
export async function getCareerItemRows(query: CareerItemQuery, path = ''): Promise<Fields[]> {
  const answer = fieldsOf(await httpGet(`/client/career/items${path}`, query))
  if (Number(answer.code) !== 0 || !Array.isArray(answer.rows)) throw answer
  return rowsOf(answer.rows)
}

const itemList = (path: string) => async (query: CareerItemQuery) => (await getCareerItemRows(query, path)).map(careerItemOf)

/** Also what searching by `name` asks. Rows of every state; pages show the published ones. */
export const getCareerItems = itemList('')
export const getCollectedCareerItems = itemList('/collect')
/** The newest first, whatever their state. */
export const getOwnCareerItems = itemList('/ownRelease')

/** The item that the market wants new users to see; undefined when there is none. */
export async function getMarketingItem(): Promise<CareerItem | undefined> {
  const answer = await httpGet('/client/career/items/marketing')
  const item = careerItemOf(dataOf(answer))
  return isOk(answer, { zero: true, flags: true }) && item.id && item.itemType ? item : undefined
}

/** Real ids hold nothing to encode; an id from a link may. */
const pathOf = (segment: string, id: string) => `/client/career/${segment}/${encodeURIComponent(id)}`
export const itemRecord = (id: string) => `item/${id}`

/** The item in full, as the server sends it; each kind has fields of its own. `unasked`: nobody has asked for it yet. */
export async function getCareerItem(segment: string, id: string, unasked = false): Promise<Fields | undefined> {
  const answer = fieldsOf(await httpGet(pathOf(segment, id), {}, { unasked }))
  return isOk(answer, { zero: true }) && answer.data ? dataOf(answer) : undefined
}

/** Both resolve with the server's answer; `isOk` with `zero` tells whether it took the item. */
export const createCareerItem = (segment: string, payload: object) => httpPost(`/client/career/${segment}/`, payload)
export const editCareerItem = (segment: string, id: string, payload: object) => httpPost(pathOf(segment, id), payload)

/** Puts one's own item on or off the shelf. */
export const updateCareerItem = (id: string, status: number) =>
  httpPut('/client/career/items', { id, status }, { sets: itemRecord(id) })
export const deleteCareerItem = (id: string) => httpDelete(pathOf('commons', id), undefined, { sets: itemRecord(id) })

/** What users do with something published or with a comment on it. Each call turns it on or off. */
export const INTERACTIONS = { like: 0, dislike: 1, collect: 2, share: 3 } as const

/** `parentId` names a comment; without one it is about the item itself. */
export const saveCareerInteraction = (sourceId: string, type: number, parentId: string | number = 0) =>
  httpPost('/client/career/interactives/saveData', { sourceId, parentId, type })

/** The interactions answer 200 also for a refusal, which only their message tells. */
export function isInteractionOk(answer: unknown): boolean {
  const { code, msg } = fieldsOf(answer)
  return Number(code ?? NaN) === 0 || textOf(msg) === '操作成功' || (isOk(answer) && !textOf(msg))
}
