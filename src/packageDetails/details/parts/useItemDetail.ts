import { computed, reactive } from 'vue'
import { getCareerItem, getCareerItemRows } from '@/api/careerItems'
import { asMember } from '@/core/asMember'
import { useLoad } from '@/core/useLoad'
import { reactToItem } from '@/features/items/itemActions'
import type { CareerItemKind } from '@/features/items/kinds'
import type { Reaction } from '@/features/items/reactions'
import { hasFlags, readItem, type ItemDetail } from './itemDetail'

/** One item and what the user does with it. */
export function useItemDetail({ segment }: CareerItemKind, id: string) {
  const load = useLoad(async (): Promise<ItemDetail> => {
    const record = id && (await getCareerItem(segment, id))
    if (!record) throw new Error('no item')
    const rows = hasFlags(record) ? [] : await getCareerItemRows({ pageNum: 1, pageSize: 100 }).catch(() => [])
    const listed = rows.find(row => String(row.id) === id)
    return reactive(readItem(record, load.data, listed))
  })
  void load.run()

  return {
    load,
    item: computed(() => load.data),
    toggle: (kind: Reaction) =>
      asMember(async () => {
        const wasLoading = load.loading
        const isDone = await reactToItem(id, load.data!, kind)
        // An answer that was on its way doesn't know of the reaction, and one that seems to have failed may have been taken.
        if (!isDone || wasLoading || load.loading) void load.run()
      }),
  }
}
