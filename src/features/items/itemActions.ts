import { INTERACTIONS, saveCareerInteraction, type CareerItem } from '@/api/careerItems'
import { asMember } from '@/core/asMember'
import { showResultToast } from '@/core/toasts'
import { showToast } from '@/platform/feedback'
import { openPage, pageUrl, type PageQuery } from '@/platform/pages'
import { kindOfItemType } from './kinds'
import { agreed, toggleReaction, type Reacted, type Reaction } from './reactions'

/** Opens the item's own page; nothing for a kind that the app does not know. */
export function openItemDetail({ id, itemType }: Pick<CareerItem, 'id' | 'itemType'>, query: PageQuery = {}): void {
  const kind = kindOfItemType(itemType)
  if (kind) openPage(pageUrl(`/packageDetails/details/${kind.detail}`, { id, ...query }))
}

/** Reacts to the item whose page is open. */
export const reactToItem = (id: string, item: Partial<Reacted>, kind: Reaction): Promise<boolean> =>
  toggleReaction(
    item,
    kind,
    agreed(saveCareerInteraction(id, INTERACTIONS[kind])).then(answer => showResultToast(answer)),
  )

/** Likes the item or takes that back. */
export const toggleItemLike = (item: CareerItem) =>
  asMember(async () => {
    const isDone = await toggleReaction(item, 'like', agreed(saveCareerInteraction(item.id, INTERACTIONS.like)))
    if (isDone) showToast(item.isLike ? '点赞成功' : '取消点赞')
  })
