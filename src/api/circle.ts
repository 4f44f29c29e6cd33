import { fieldsOf, firstOf, isSet, jsonOf, numberOf, rowsOf, splitTexts, textOf, type Fields } from '@/core/answer'
import { httpGet, httpPost } from '@/core/request'
import { careerCommentOf, type CareerComment } from './careerComments'

/** A free post of the circle. */
export interface CirclePost {
  id: string
  name: string
  /** The cover. */
  picture: string
  images: string[]
  tag: string
  author: { id: string; name: string; avatar: string; reputation: number; strength: number }
  readCount: number
  commentCount: number
  likeCount: number
  dislikeCount: number
  collectCount: number
  shareCount: number
  /** What the user has done with it. */
  isLike: boolean
  isDislike: boolean
  isCollect: boolean
  isShare: boolean
  status: number
}

export function circlePostOf(row: Fields): CirclePost {
  const cover = textOf(row.thumbnailPath)
  // A list that was cut off is none.
  const listed = splitTexts(textOf(row.imgPaths).startsWith('[') ? jsonOf(row.imgPaths) : row.imgPaths)
  const images = listed.length ? listed : [cover].filter(Boolean)
  return {
    id: textOf(row.id),
    name: textOf(row.name, row.content),
    picture: textOf(cover, images[0], row.image, row.coverUrl),
    images,
    tag: textOf(row.tag),
    author: {
      id: textOf(row.userId),
      name: textOf(row.nickName),
      avatar: textOf(row.avatarUrl),
      reputation: numberOf(row.reputationTotal),
      strength: numberOf(row.strengthTotal),
    },
    readCount: numberOf(firstOf(row.readCount, row.read_count)),
    commentCount: numberOf(firstOf(row.commentCount, row.comment_count)),
    likeCount: numberOf(firstOf(row.likeCount, row.like_count)),
    dislikeCount: numberOf(row.dislikeCount),
    collectCount: numberOf(row.collectCount),
    shareCount: numberOf(row.shareCount),
    isLike: isSet(row.isLike),
    isDislike: isSet(row.isDislike),
    isCollect: isSet(row.isCollect),
    isShare: isSet(row.isShare),
    status: numberOf(row.status, -1),
  }
}

/** The record that an answer brings, in its `data` or `result`, alone or in a list; undefined when there is none. */
export function recordIn(answer: unknown): Fields | undefined {
  const { data, result } = fieldsOf(answer)
  return [data, result, rowsOf(answer)[0], answer].map(fieldsOf).find(({ id, orderId }) => firstOf(id, orderId) !== undefined)
}

/** The server reads pages of these paths as texts. */
export const textPage = ({ pageNum, pageSize }: { pageNum: number; pageSize: number }) => ({
  pageNum: String(pageNum),
  pageSize: String(pageSize),
})

export const postRecord = (id: string) => `post/${id}`

/** The user's own posts, on and off the shelf. */
export const listMyCircleItems = async (page: { pageNum: number; pageSize: number }): Promise<CirclePost[]> =>
  rowsOf(await httpGet('/client/my/noble/circle/item/list', { ...textPage(page), name: '' })).map(circlePostOf)

/** 0 shows the post, 2 takes it off the shelf. */
export const updateMyCircleItemStatus = (id: string, status: 0 | 2) =>
  httpPost(
    '/client/my/noble/circle/item/updatestatus',
    { id, status },
    { sets: postRecord(id), stored: async () => ({ status: (await getMyCircleItem(id))?.status }) },
  )
export const removeMyCircleItems = (ids: string[]) =>
  httpPost('/client/my/noble/circle/item/remove', { ids }, { sets: postRecord(ids.join()) })

/** Everybody's posts. */
export const listCircleItems = async (page: { pageNum: number; pageSize: number }): Promise<CirclePost[]> =>
  rowsOf(
    await httpGet('/client/noble/circle/item/list', { quorvaneNobleCircleItem: JSON.stringify({}), ...textPage(page), name: '' }),
  ).map(circlePostOf)

/** What the server fills in of a new record, but wants to be sent. */
export const UNWRITTEN = { createBy: '', createTime: '', updateBy: '', updateTime: '', remark: '', params: {} }

interface PostDraft {
  name: string
  images: string[]
}

const written = ({ name, images }: PostDraft) => ({
  name: name.trim(),
  imgPaths: images.join(),
  thumbnailPath: images[0] ?? '',
})

/** Both reject when the server does not take the post. */
export const addCirclePost = (post: PostDraft) =>
  httpPost(
    '/client/noble/circle/item/add',
    {
      ...UNWRITTEN,
      id: '',
      releaseUserId: 0,
      department: 0,
      deleteFlag: 0,
      ...written(post),
    },
    { accept: { flags: true } },
  )
export const editMyCirclePost = (id: string, post: PostDraft) =>
  httpPost('/client/my/noble/circle/item/edit', { id, ...written(post) }, { accept: { flags: true } })

/** Posts are read and answered by everybody on one path, and by their author on another. */
const forAllAndAuthor = <Call>(call: (path: string) => Call): [Call, Call] => [
  call('/client/noble/circle'),
  call('/client/my/noble/circle'),
]

/** Undefined when there is no such post. */
export const [getCircleItem, getMyCircleItem] = forAllAndAuthor(path => async (id: string): Promise<CirclePost | undefined> => {
  const record = recordIn(await httpGet(`${path}/item/${encodeURIComponent(id)}`))
  return record && circlePostOf(record)
})

const circleCommentOf = (row: Fields): CareerComment => ({
  ...careerCommentOf(row),
  likeCount: numberOf(row.interactivenume),
  isLike: isSet(row.isLike),
  children: rowsOf(row.children).map(circleCommentOf),
})

/** Comments bring their replies. An answer may not tell how many there are; then those that have come count. */
export const [getCircleComments, getMyCircleComments] = forAllAndAuthor(
  path => async (id: string, page: { pageNum: number; pageSize: number }) => {
    const answer = fieldsOf(await httpGet(`${path}/comment/list`, { id, ...textPage(page) }))
    const rows = rowsOf(answer.rows).map(circleCommentOf)
    return { rows, total: numberOf(answer.total, (page.pageNum - 1) * page.pageSize + rows.length) }
  },
)

/** `parentId` is that of the comment in front, or 0. */
interface NewCircleComment {
  sourceId: string
  content: string
  parentId: string | 0
  replyUserId?: string
}

export const [addCircleComment, addMyCircleComment] = forAllAndAuthor(
  path => (comment: NewCircleComment) => httpPost(`${path}/comment/add`, comment),
)

export const deleteCircleComment = (id: string) => httpPost('/client/noble/circle/comment/delete', { id })

/** One of `INTERACTIONS`, with a post or a comment. */
export const [addCircleInteraction, addMyCircleInteraction] = forAllAndAuthor(
  path => (sourceId: string, type: number) => httpPost(`${path}/interactive/add`, { type, sourceId }),
)
