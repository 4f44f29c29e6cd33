import { onScopeDispose } from 'vue'
import { INTERACTIONS, saveCareerInteraction, type CareerItem } from '@/api/careerItems'
import { isAnswered } from '@/core/answer'
import { asMember } from '@/core/asMember'
import { showResultToast } from '@/core/toasts'
import type { PagedList } from '@/features/lists/usePagedList'
import { createBus } from '@/platform/bus'
import { showToast } from '@/platform/feedback'
import { openPage, pageUrl, type PageQuery } from '@/platform/pages'
import { kindOfItemType } from './kinds'
import { agreed, REACTIONS, toggleReaction, type Reacted, type Reaction } from './reactions'

/** Opens the item's own page; nothing for a kind that the app does not know. */
export function openItemDetail({ id, itemType }: Pick<CareerItem, 'id' | 'itemType'>, query: PageQuery = {}): void {
  const kind = kindOfItemType(itemType)
  if (kind) openPage(pageUrl(`/packageDetails/details/${kind.detail}`, { id, ...query }))
}

const reactions = createBus<{ reacted: Partial<Reacted> & { id: string }; unanswered: void }>()

/** Shows in a list what the user does with its items on their own pages. */
export function followReactions(list: PagedList<CareerItem>): void {
  const hearNews = reactions.on('reacted', news => {
    for (const item of list.rows) if (item.id === news.id) Object.assign(item, news)
    list.changed()
  })
  // The server may have taken it all the same.
  const hearNothing = reactions.on('unanswered', () => void list.restart({ keepRows: true }))
  onScopeDispose(() => (hearNews(), hearNothing()))
}

/** `item`: as the caller shows it. */
async function react(id: string, item: Partial<Reacted>, kind: Reaction, request: Promise<unknown>): Promise<boolean> {
  const { state, count } = REACTIONS[kind]
  const tell = () => reactions.emit('reacted', { id, [state]: item[state], [count]: item[count] })
  const settled = toggleReaction(item, kind, request)
  tell()
  const isDone = await settled
  tell()
  request.catch((failure: unknown) => isAnswered(failure) || reactions.emit('unanswered'))
  return isDone
}

/** Reacts to the item whose page is open. */
export const reactToItem = (id: string, item: Partial<Reacted>, kind: Reaction): Promise<boolean> =>
  react(
    id,
    item,
    kind,
    agreed(saveCareerInteraction(id, INTERACTIONS[kind])).then(answer => showResultToast(answer)),
  )

/** Likes the item or takes that back. */
export const toggleItemLike = (item: CareerItem) =>
  asMember(async () => {
    const isDone = await react(item.id, item, 'like', agreed(saveCareerInteraction(item.id, INTERACTIONS.like)))
    if (isDone) showToast(item.isLike ? '点赞成功' : '取消点赞')
  })
