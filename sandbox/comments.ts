import { commentCounts } from './items/items'
import { timeText, type Account } from './world'

export interface Comment {
  id: number
  /** The item or post that it is about. */
  sourceId: number
  /** 0 for one that answers no other. */
  parentId: number
  author: Account
  content: string
  time: string
  answered?: Account
}

/** What people say about items, or about posts; the newest first. Their ids begin behind `lastId`. */
export function createComments(lastId: number) {
  const comments: Comment[] = []
  const on = (sourceId: unknown, parentId = 0) =>
    comments.filter(one => one.sourceId === Number(sourceId) && one.parentId === parentId)
  const recount = (sourceId: number) => commentCounts.set(sourceId, on(sourceId).length)

  return {
    on,
    find: (id: unknown) => comments.find(one => one.id === Number(id)),

    add(sourceId: number, author: Account, content: string, more: Partial<Comment> = {}): Comment {
      const comment = { id: ++lastId, sourceId, parentId: 0, author, content, time: timeText(), ...more }
      comments.unshift(comment)
      recount(sourceId)
      return comment
    },

    /** With the answers to it. False when it is not the author's own. */
    remove(id: unknown, author: Account): boolean {
      const gone = this.find(id)
      if (gone?.author !== author) return false
      for (const one of [gone, ...on(gone.sourceId, gone.id)]) comments.splice(comments.indexOf(one), 1)
      recount(gone.sourceId)
      return true
    },
  }
}
