import { shallowRef, watch } from 'vue'
import { useLoad } from '@/core/useLoad'
import { animateQuotaPercent } from './animateQuotaPercent'
import { fetchQuotaSummary, withQuotaPercent, type QuotaSummary } from './quotaSummary'

/** The quota on a screen: each load counts from what was shown to what it brings. Before the first there is nothing to show. */
export function useShownQuota() {
  const fetched = useLoad(fetchQuotaSummary)
  const shown = shallowRef<QuotaSummary>()
  watch(
    () => fetched.data,
    (summary, _, onCleanup) => {
      if (!summary) return
      const stop = animateQuotaPercent({
        fromBase: shown.value?.basePercent,
        fromOther: shown.value?.otherPercent,
        toBase: summary.basePercent,
        toOther: summary.otherPercent,
        onUpdate: ({ basePercent, otherPercent }) => (shown.value = withQuotaPercent(summary, basePercent, otherPercent)),
      })
      onCleanup(stop)
    },
  )
  return { shown, quota: fetched }
}
