import type { CareerItem, CareerItemQuery } from '@/api/careerItems'
import type { PageQuery } from '@/core/pagedRows'
import { usePagedList, type PagedList } from '@/features/lists/usePagedList'
import { followReactions } from './itemActions'
import { CAREER_ITEM_STATUS } from './kinds'

/** The published items that a request brings, page by page. */
export function useItemFeed(
  fetch: (query: CareerItemQuery) => Promise<CareerItem[]>,
  query: () => Partial<CareerItemQuery> = () => ({}),
  pageSize = 10,
): PagedList<CareerItem> {
  const list = usePagedList((page: PageQuery) => fetch({ ...page, ...query() }), {
    pageSize,
    keep: ({ status }) => status === CAREER_ITEM_STATUS.published,
  })
  followReactions(list)
  return list
}
