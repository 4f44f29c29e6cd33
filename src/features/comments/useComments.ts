import { reactive, ref } from 'vue'
import { createCareerComment, deleteCareerComment, listCareerComments, type CareerComment } from '@/api/careerComments'
import { INTERACTIONS, isInteractionOk, saveCareerInteraction } from '@/api/careerItems'
import { isOk } from '@/core/answer'
import { createOnce } from '@/core/createOnce'
import { askBeforeLosing } from '@/core/leaving'
import { fetchAllRows, type PageQuery } from '@/core/pagedRows'
import { runAction } from '@/core/runAction'
import { isLoggedIn } from '@/core/session'
import { useAction } from '@/core/useAction'
import { agreed, toggleReaction } from '@/features/items/reactions'
import { usePagedList } from '@/features/lists/usePagedList'
import { showToast } from '@/platform/feedback'
import { isOwnComment } from './ownComments'

/** What a reply will answer: a comment, or a reply below it. */
interface CommentTarget {
  parentId: string
  targetUserId: string
  targetUserName: string
}

/** Where comments are kept. The last three reject when the server does not agree. */
export interface CommentSource {
  list(query: PageQuery): Promise<{ rows: CareerComment[]; total: number }>
  /** Fetched for each comment where `list` does not bring them. */
  replies?(parentId: string): Promise<CareerComment[]>
  create(content: string, target?: CommentTarget): Promise<unknown>
  remove(id: string): Promise<unknown>
  like(id: string): Promise<unknown>
}

/** So many comments the server sends at once. */
const MOST = 50

/** The comments on a business item. `isDone`: how the server says so. */
export const careerComments = (sourceId: () => string, isDone = isInteractionOk): CommentSource => ({
  list: query => listCareerComments({ sourceId: sourceId(), ...query }),
  replies: parentId =>
    fetchAllRows(async query => (await listCareerComments({ sourceId: sourceId(), parentId, ...query })).rows, MOST),
  create: (content, target) =>
    agreed(
      createCareerComment({
        sourceId: sourceId(),
        content,
        ...(target ? { parentId: target.parentId, replyUserId: target.targetUserId } : { parentId: 0 }),
      }),
      isDone,
    ),
  remove: id => agreed(deleteCareerComment(id), isDoneByCode),
  like: id => agreed(saveCareerInteraction(sourceId(), INTERACTIONS.like, id), isDone),
})

const isDoneByCode = (answer: unknown): boolean => isOk(answer, { zero: true })
/** Comments on a short film, for which the server answers otherwise. */
export const filmComments = (sourceId: () => string): CommentSource => careerComments(sourceId, isDoneByCode)

/** The comments below something, and what the user does with them. `onChange`: one has come or gone. */
export function useComments(source: CommentSource, { pageSize = 10, onChange = () => {} } = {}) {
  const total = ref<number>()
  const text = ref('')
  const target = ref<CommentTarget>()

  const list = usePagedList(
    async query => {
      const page = await source.list(query)
      total.value = page.total
      const { replies } = source
      if (replies) {
        await Promise.all(
          page.rows.map(async row => {
            const known = changed !== undefined && row.id !== changed && list.rows.find(({ id }) => id === row.id)
            row.children = known ? known.children : await replies(row.id).catch(() => [])
          }),
        )
      }
      return page.rows
    },
    { pageSize, most: MOST },
  )

  /** The only comment with other replies than before, or none where this is empty. */
  let changed: string | undefined
  /** `id`: nothing but this comment or reply has changed. */
  async function refresh(id?: string) {
    changed = id && (list.rows.find(({ children }) => children.some(reply => reply.id === id))?.id ?? id)
    await list.restart({ keepRows: true })
    changed = undefined
    onChange()
  }

  askBeforeLosing(() => !!text.value.trim())

  const signedIn = (): boolean => isLoggedIn() || (showToast('请先登录'), false)

  const shownIds = () => new Set(list.rows.flatMap(({ id, children }) => [id, ...children.map(reply => reply.id)]))
  /** Whatever is shown may have moved down meanwhile. */
  async function shownAnew(): Promise<CareerComment[]> {
    const numbers = Array.from({ length: Math.floor(list.rows.length / MOST) + 1 }, (_, i) => i + 1)
    const pages = await Promise.all(numbers.map(pageNum => source.list({ pageNum, pageSize: MOST })))
    return pages.flatMap(({ rows }) => rows)
  }
  async function repliesTo(parentId: string): Promise<CareerComment[]> {
    return source.replies ? source.replies(parentId) : ((await shownAnew()).find(({ id }) => id === parentId)?.children ?? [])
  }

  let before = shownIds()
  const create = createOnce({
    create({ content, reply }: { content: string; reply?: CommentTarget }) {
      before = shownIds()
      return source.create(content, reply)
    },
    async find({ content, reply }) {
      const found = reply ? await repliesTo(reply.parentId) : (await source.list({ pageNum: 1, pageSize })).rows
      return found.find(comment => comment.content === content && isOwnComment(comment) && !before.has(comment.id))
    },
    change: 'asks',
  })

  const send = useAction(async () => {
    const content = text.value.trim()
    if (!signedIn()) return
    if (!content) return showToast('请输入评论内容')
    const reply = target.value
    const words = reply
      ? { done: '回复成功', failed: '回复失败，请稍后重试' }
      : { done: '评论成功', failed: '评论失败，请稍后重试' }
    if (!(await runAction(stopped => create({ content, reply }, stopped), { during: '', ...words }))) return
    text.value = ''
    target.value = undefined
    await refresh(reply?.parentId ?? '')
  })

  return reactive({
    list,
    /** Unknown until the server has told it. */
    total,
    /** What is being written, and to whom. */
    text,
    target,
    send,
    refresh,

    /** `reply`: the one among the comment's replies that is answered. */
    startReply(comment: CareerComment, reply = comment) {
      if (!signedIn()) return
      const { userId, name } = reply.author
      target.value = { parentId: comment.id, targetUserId: userId, targetUserName: name }
    },

    async like(comment: CareerComment) {
      if (!signedIn()) return
      const { id } = comment
      const parent = list.rows.find(({ children }) => children.some(reply => reply.id === id))
      const target = {
        name: `comment/${id}`,
        read: async () => (await (parent ? repliesTo(parent.id) : shownAnew())).find(one => one.id === id),
        change: () => source.like(id),
        reload: () => refresh(id),
      }
      await toggleReaction(comment, 'like', target, {
        done() {
          showToast({ text: comment.isLike ? '点赞成功' : '取消点赞', duration: 1000 })
          list.changed()
        },
        failed: '操作失败，请稍后再试',
      })
    },

    async remove(id: string) {
      const isDone = await runAction(() => source.remove(id), { during: '', done: '删除成功', failed: '删除失败，请稍后重试' })
      if (isDone && total.value && list.rows.some(row => row.id === id)) total.value--
      await refresh(id)
    },
  })
}

export type Comments = ReturnType<typeof useComments>
