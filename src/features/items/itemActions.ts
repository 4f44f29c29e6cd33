import { onScopeDispose } from 'vue'
import { getCareerItem, saveCareerInteraction, type CareerItem } from '@/api/careerItems'
import { asMember } from '@/core/asMember'
import { showResultToast } from '@/core/toasts'
import type { PagedList } from '@/features/lists/usePagedList'
import { createBus } from '@/platform/bus'
import { showToast } from '@/platform/feedback'
import { openPage, pageUrl, type PageQuery } from '@/platform/pages'
import { kindOfItemType } from './kinds'
import { agreed, REACTIONS, reactionsIn, toggleReaction, type Reacted, type Reaction } from './reactions'

/** Opens the item's own page; nothing for a kind that the app does not know. */
export function openItemDetail({ id, itemType }: Pick<CareerItem, 'id' | 'itemType'>, query: PageQuery = {}): void {
  const kind = kindOfItemType(itemType)
  if (kind) openPage(pageUrl(`/packageDetails/details/${kind.detail}`, { id, ...query }))
}

const reactions = createBus<{ reacted: Partial<Reacted> & { id: string }; stored: Reaction; unsure: void }>()

/** Shows in a list what the user does with its items on their own pages. */
export function followReactions(list: PagedList<CareerItem>): void {
  const hearNews = reactions.on('reacted', news => {
    for (const item of list.rows) if (item.id === news.id) Object.assign(item, news)
    list.changed()
  })
  const hearDoubts = reactions.on('unsure', () => void list.restart({ keepRows: true }))
  onScopeDispose(() => (hearNews(), hearDoubts()))
}

/** `refresh` runs once the server knows that the user has collected an item, or taken it out. */
export const onCollected = (refresh: () => unknown): void =>
  onScopeDispose(reactions.on('stored', kind => void (kind === 'collect' && refresh())))

interface Place {
  id: string
  segment?: string
  reload?: () => unknown
}

/** Reacts to an item, or does so no longer; `item`: as the caller shows it. */
export async function reactToItem(
  { id, segment, reload = () => {} }: Place,
  item: Partial<Reacted>,
  kind: Reaction,
  done: (answer: unknown) => void = answer => showResultToast(answer),
): Promise<void> {
  const { state, count } = REACTIONS[kind]
  const tell = () => reactions.emit('reacted', { id, [state]: item[state], [count]: item[count] })
  const target = {
    name: `item/${id}`,
    read: async () => (segment ? reactionsIn(await getCareerItem(segment, id)) : undefined),
    change: (type: number) => agreed(saveCareerInteraction(id, type)),
    reload: () => (reload(), reactions.emit('unsure')),
  }
  const settled = toggleReaction(item, kind, target, { done: answer => (done(answer), reactions.emit('stored', kind)) })
  tell()
  await settled
  tell()
}

/** Likes the item or takes that back. */
export const toggleItemLike = (item: CareerItem) =>
  asMember(() => {
    const place = { id: item.id, segment: kindOfItemType(item.itemType)?.segment }
    return reactToItem(place, item, 'like', () => showToast(item.isLike ? '点赞成功' : '取消点赞'))
  })
