import { fieldsOf, firstOf, listOf, numberOf, splitTexts, textOf, type Fields } from '@/core/answer'
import { httpGet, httpPost } from '@/core/request'

/** A free post of the circle. */
export interface CirclePost {
  id: string
  name: string
  picture: string
  tag: string
  author: { name: string; avatar: string }
  readCount: number
  likeCount: number
  commentCount: number
  status: number
}

export const parseImagePaths = splitTexts

export const circlePostOf = (row: Fields): CirclePost => ({
  id: textOf(row.id),
  name: textOf(row.name),
  picture: textOf(row.thumbnailPath, parseImagePaths(row.imgPaths)[0], row.image, row.coverUrl),
  tag: textOf(row.tag),
  author: { name: textOf(row.nickName), avatar: textOf(row.avatarUrl) },
  readCount: numberOf(firstOf(row.readCount, row.read_count)),
  likeCount: numberOf(firstOf(row.likeCount, row.like_count)),
  commentCount: numberOf(firstOf(row.commentCount, row.comment_count)),
  status: numberOf(row.status, -1),
})

/** Lists stand in an answer, in its `data` or in its `result`. */
export const rowsOf = (answer: unknown): Fields[] => {
  const rows = listOf(answer)
  return rows.length ? rows : listOf(fieldsOf(answer).result)
}

/** The server reads pages of these paths as texts. */
export const textPage = ({ pageNum, pageSize }: { pageNum: number; pageSize: number }) => ({
  pageNum: String(pageNum),
  pageSize: String(pageSize),
})

/** The user's own posts, on and off the shelf. */
export const listMyCircleItems = async (page: { pageNum: number; pageSize: number }): Promise<CirclePost[]> =>
  rowsOf(await httpGet('/client/my/noble/circle/item/list', { ...textPage(page), name: '' })).map(circlePostOf)

/** 0 shows the post, 2 takes it off the shelf. */
export const updateMyCircleItemStatus = (id: string, status: 0 | 2) =>
  httpPost('/client/my/noble/circle/item/updatestatus', { id, status })
export const removeMyCircleItems = (ids: string[]) => httpPost('/client/my/noble/circle/item/remove', { ids })

/** Everybody's posts. */
export const listCircleItems = async (page: { pageNum: number; pageSize: number }): Promise<CirclePost[]> =>
  rowsOf(
    await httpGet('/client/noble/circle/item/list', { quorvaneNobleCircleItem: JSON.stringify({}), ...textPage(page), name: '' }),
  ).map(circlePostOf)
