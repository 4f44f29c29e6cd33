import { reactive, ref, shallowRef, watch } from 'vue'
import { useTyped } from '@/core/useTyped'

interface Found {
  enterpriseId?: string
  enterpriseEsId: string
  enterpriseName: string
}

/** Some answers leave one of the two out. */
export const idOf = ({ enterpriseId, enterpriseEsId }: Found): string => enterpriseId || enterpriseEsId

/** Companies that are looked for while their name is typed, and the one that was chosen among them. */
export interface EnterpriseSearch<Hit extends Found = Found> {
  text: string
  found: { data: Hit[] | undefined; failed: boolean; run(): Promise<void> }
  chosen: Hit | undefined
}

/** `lasting`: a choice outlives an emptied field. */
export function useEnterpriseSearch<Hit extends Found>(
  find: (keyword: string) => Promise<Hit[]>,
  { lasting = false } = {},
): EnterpriseSearch<Hit> {
  const text = ref('')
  const found = useTyped(() => text.value, find)
  const chosen = shallowRef<Hit>()
  watch(
    () => found.data,
    hits => hits && (chosen.value = hits.find(hit => chosen.value && idOf(hit) === idOf(chosen.value))),
  )
  watch(text, typed => lasting || typed.trim() || (chosen.value = undefined))
  return reactive({ text, found, chosen }) as EnterpriseSearch<Hit>
}
