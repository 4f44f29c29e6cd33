import { INTERACTIONS, isInteractionOk, saveCareerInteraction, type CareerItem } from '@/api/careerItems'
import { isLoggedIn } from '@/core/session'
import { toastError } from '@/core/toasts'
import { showToast } from '@/platform/feedback'
import { openPage, pageUrl, type PageQuery } from '@/platform/pages'
import { kindOfItemType } from './kinds'

/** Opens the item's own page; nothing for a kind that the app does not know. */
export function openItemDetail({ id, itemType }: Pick<CareerItem, 'id' | 'itemType'>, query: PageQuery = {}): void {
  const kind = kindOfItemType(itemType)
  if (kind) openPage(pageUrl(`/packageDetails/details/${kind.detail}`, { id, ...query }))
}

/** Likes the item or takes that back. The item changes once the server has agreed. */
export async function toggleItemLike(item: CareerItem): Promise<void> {
  if (!isLoggedIn()) return showToast('请先登录')
  try {
    const answer = await saveCareerInteraction(item.id, INTERACTIONS.like)
    if (!isInteractionOk(answer)) return toastError(answer, '操作失败')
    item.isLike = !item.isLike
    item.likeCount = Math.max(0, item.likeCount + (item.isLike ? 1 : -1))
    showToast(item.isLike ? '点赞成功' : '取消点赞')
  } catch (error) {
    toastError(error)
  }
}
