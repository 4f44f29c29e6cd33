import {
  addCircleComment,
  addCircleInteraction,
  addMyCircleComment,
  addMyCircleInteraction,
  deleteCircleComment,
  getCircleComments,
  getCircleItem,
  getMyCircleComments,
  getMyCircleItem,
  type CirclePost,
} from '@/api/circle'
import { INTERACTIONS } from '@/api/careerItems'
import { toastError } from '@/core/toasts'
import { useAction } from '@/core/useAction'
import { useLoad } from '@/core/useLoad'
import { agreed, useComments, type CommentSource } from '@/features/comments/useComments'
import { REACTIONS, type Reaction } from '@/features/items/reactions'

/** An author's path refuses by failing; the one for everybody may also say so in its answer. */
const interact = (own: boolean, id: string, type: number): Promise<unknown> =>
  own ? addMyCircleInteraction(id, type) : agreed(addCircleInteraction(id, type))

/** The comments on a post, as everybody answers them, or as its author does. */
const postComments = (sourceId: string, own: boolean): CommentSource => ({
  list: query => (own ? getMyCircleComments : getCircleComments)(sourceId, query),
  create(content, target) {
    const comment = { sourceId, content, parentId: target?.parentId ?? (0 as const) }
    return own ? addMyCircleComment({ ...comment, replyUserId: target?.targetUserId }) : agreed(addCircleComment(comment))
  },
  remove: deleteCircleComment,
  like: id => interact(own, id, INTERACTIONS.like),
})

/** A free post, what people say about it, and what the user does with it. `own`: as its author. Its `data` is null when it is gone. */
export function usePost(id: string, own: boolean) {
  const load = useLoad(async (): Promise<CirclePost | null> => (await (own ? getMyCircleItem : getCircleItem)(id)) ?? null)
  const comments = useComments(postComments(id, own))
  if (id) {
    void load.run()
    void comments.list.restart()
  }

  /** Shows at once, and is taken back when the server refuses. */
  async function flip(kind: Reaction) {
    const before = load.data!
    const { state, count } = REACTIONS[kind]
    load.data = { ...before, [state]: !before[state], [count]: Math.max(0, before[count] + (before[state] ? -1 : 1)) }
    try {
      await interact(own, id, INTERACTIONS[kind])
    } catch (error) {
      load.data = before
      throw error
    }
  }

  const toggle = useAction(async (kind: Reaction) => {
    try {
      // Nobody likes a post and dislikes it.
      if (kind === 'dislike' && load.data?.isLike) await flip('like')
      await flip(kind)
    } catch (error) {
      toastError(error)
    }
  })

  return { load, comments, toggle: toggle.run }
}
