import { Bookmark, Share2, ThumbsDown, ThumbsUp } from 'lucide-static'
import { isInteractionOk, type INTERACTIONS } from '@/api/careerItems'
import { toastError } from '@/core/toasts'

/** What readers do with something published, and where it holds whether the user has, and how many have. */
export const REACTIONS = {
  collect: { label: '收藏', icon: Bookmark, state: 'isCollect', count: 'collectCount' },
  like: { label: '点赞', icon: ThumbsUp, state: 'isLike', count: 'likeCount' },
  dislike: { label: '踩', icon: ThumbsDown, state: 'isDislike', count: 'dislikeCount' },
  share: { label: '分享', icon: Share2, state: 'isShare', count: 'shareCount' },
} as const satisfies Record<keyof typeof INTERACTIONS, object>

export type Reaction = keyof typeof REACTIONS
type Sets = (typeof REACTIONS)[Reaction]

/** Not everything can be shared. */
export type Reacted = Record<Exclude<Sets['state'], 'isShare'>, boolean> &
  Record<Exclude<Sets['count'], 'shareCount'>, number> & { isShare?: boolean; shareCount?: number }

/** Rejects with an answer that tells of no success. */
export async function agreed(request: Promise<unknown>, isDone = isInteractionOk): Promise<unknown> {
  const answer = await request
  if (!isDone(answer)) throw answer
  return answer
}

function flip(item: Partial<Reacted>, kind: Reaction) {
  const { state, count } = REACTIONS[kind]
  item[state] = !item[state]
  item[count] = Math.max(0, (item[count] ?? 0) + (item[state] ? 1 : -1))
}

/**
 * Shows at once that the user reacts to something, or does so no longer, while the server is told. When that rejects, it is taken
 * back and said. Answers whether it stays.
 */
export async function toggleReaction(item: Partial<Reacted>, kind: Reaction, request: Promise<unknown>): Promise<boolean> {
  flip(item, kind)
  try {
    await request
    return true
  } catch (refusal) {
    flip(item, kind)
    toastError(refusal, '操作失败')
    return false
  }
}
