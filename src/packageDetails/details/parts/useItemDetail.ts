import { onPageShow } from '@/platform/pages'
import { computed, ref } from 'vue'
import { getCareerItem, getCareerItemRows, INTERACTIONS, isInteractionOk, saveCareerInteraction } from '@/api/careerItems'
import { isLoggedIn } from '@/core/session'
import { showResultToast, toastError } from '@/core/toasts'
import { useAction } from '@/core/useAction'
import { useLoad } from '@/core/useLoad'
import type { CareerItemKind } from '@/features/items/kinds'
import { showToast } from '@/platform/feedback'
import { hasFlags, readItem, type ItemDetail } from './itemDetail'

/** One item and what the user does with it. */
export function useItemDetail({ segment }: CareerItemKind, id: string) {
  const load = useLoad(async (): Promise<ItemDetail> => {
    const record = id && (await getCareerItem(segment, id))
    if (!record) throw new Error('no item')
    const rows = hasFlags(record) ? [] : await getCareerItemRows({ pageNum: 1, pageSize: 100 }).catch(() => [])
    return readItem(
      record,
      load.data,
      rows.find(row => String(row.id) === id),
    )
  })
  void load.run()

  const loggedIn = ref(isLoggedIn())
  onPageShow(() => (loggedIn.value = isLoggedIn()))

  /** Runs only for whoever is signed in. */
  function asMember(action: () => unknown) {
    if (loggedIn.value) return action()
    showToast('请先登录')
  }

  /** The item changes once the server has agreed. */
  const toggle = useAction(async (kind: keyof typeof INTERACTIONS) => {
    const answer = await saveCareerInteraction(id, INTERACTIONS[kind]).catch((error: unknown) => error)
    if (!isInteractionOk(answer)) return toastError(answer, '操作失败')
    await load.run()
    showResultToast(answer)
  })

  return {
    load,
    item: computed(() => load.data),
    loggedIn,
    asMember,
    toggle: (kind: keyof typeof INTERACTIONS) => asMember(() => toggle.run(kind)),
  }
}
