import { reactive } from 'vue'
import { INTERACTIONS } from '@/api/careerItems'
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
import { useLoad } from '@/core/useLoad'
import { useComments, type CommentSource } from '@/features/comments/useComments'
import { agreed, toggleReaction, type Reaction } from '@/features/items/reactions'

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

/** Nobody likes a post and dislikes it. */
const OPPOSITES: Partial<Record<Reaction, 'like' | 'dislike'>> = { like: 'dislike', dislike: 'like' }

/** A free post, what people say about it, and what the user does with it. `own`: as its author. Its `data` is null when it is gone. */
export function usePost(id: string, own: boolean) {
  const read = () => (own ? getMyCircleItem : getCircleItem)(id)
  const load = useLoad(async (): Promise<CirclePost | null> => {
    const post = await read()
    return post ? reactive(post) : null
  })
  const comments = useComments(postComments(id, own))
  if (id) {
    void load.run()
    void comments.list.restart()
  }

  const target = { name: `post/${id}`, read, change: (type: number) => interact(own, id, type), reload: load.run }
  async function toggle(kind: Reaction) {
    const shown = load.data!
    await toggleReaction(shown, kind, target, { opposite: OPPOSITES[kind] })
    // An answer that came meanwhile, or is on its way, doesn't know of it.
    if (load.data !== shown || load.loading) void load.run()
  }

  return { load, comments, toggle }
}
