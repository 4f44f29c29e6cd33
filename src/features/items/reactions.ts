import { Bookmark, Share2, ThumbsDown, ThumbsUp } from 'lucide-static'
import type { INTERACTIONS } from '@/api/careerItems'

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
