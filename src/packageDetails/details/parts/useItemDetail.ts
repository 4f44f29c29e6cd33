import { computed, reactive } from 'vue'
import { getCareerItem, getCareerItemRows } from '@/api/careerItems'
import { asMember } from '@/core/asMember'
import { useLoad } from '@/core/useLoad'
import { reactToItem } from '@/features/items/itemActions'
import type { CareerItemKind } from '@/features/items/kinds'
import { reactionsIn, type Reaction } from '@/features/items/reactions'
import { readItem, type ItemDetail } from './itemDetail'

/** One item and what the user does with it. */
export function useItemDetail({ segment }: CareerItemKind, id: string) {
  const load = useLoad(async (): Promise<ItemDetail> => {
    const record = id && (await getCareerItem(segment, id))
    if (!record) throw new Error('no item')
    const rows = reactionsIn(record) ? [] : await getCareerItemRows({ pageNum: 1, pageSize: 100 }).catch(() => [])
    const listed = rows.find(row => String(row.id) === id)
    return reactive(readItem(record, load.data, listed))
  })
  void load.run()

  return {
    load,
    item: computed(() => load.data),
    toggle: (kind: Reaction) =>
      asMember(async () => {
        const shown = load.data!
        await reactToItem({ id, segment, reload: load.run }, shown, kind)
        // An answer that came meanwhile, or is on its way, doesn't know of it.
        if (load.data !== shown || load.loading) void load.run()
      }),
  }
}
