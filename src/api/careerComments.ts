import { cleanText, fieldsOf, numberOf, rowsOf, textOf, type Fields } from '@/core/answer'
import { localTime } from '@/core/dates'
import { httpDelete, httpGet, httpPost } from '@/core/request'

export interface CareerComment {
  id: string
  content: string
  /** In the server's own words. */
  createTime: string
  likeCount: number
  isLike: boolean
  author: { userId: string; name: string; avatar: string }
  /** Whom a reply to a reply answers. */
  answers: string
  children: CareerComment[]
}

export function careerCommentOf(row: Fields): CareerComment {
  const user = fieldsOf(row.userInfo)
  const answered = fieldsOf(row.replyUserInfo)
  return {
    id: textOf(row.id),
    content: textOf(row.content),
    createTime: localTime(row.createTime),
    likeCount: numberOf(row.likeCount),
    isLike: !!row.havingLike,
    author: {
      userId: cleanText(user.userId, row.userId),
      name: cleanText(user.nickName, row.nickName),
      avatar: cleanText(user.avatar, row.avatar),
    },
    answers: cleanText(answered.nickName, row.replyUserName),
    children: [],
  }
}

/** The comments on an item or, with `parentId`, the replies to one of them, which nobody misses who has the comments. */
export async function listCareerComments(query: { sourceId: string; parentId?: string; pageNum: number; pageSize: number }) {
  const answer = fieldsOf(
    await httpGet('/client/career/comments/pageData', query, { accept: { zero: true }, unasked: !!query.parentId }),
  )
  return { rows: rowsOf(answer.rows).map(careerCommentOf), total: numberOf(answer.total) }
}

/** `parentId` is that of the comment in front, also for an answer to one of its replies. */
export const createCareerComment = (comment: { sourceId: string; content: string; parentId: string | 0; replyUserId?: string }) =>
  httpPost('/client/career/comments/', comment)

export const deleteCareerComment = (id: string) => httpDelete(`/client/career/comments/${encodeURIComponent(id)}`)
