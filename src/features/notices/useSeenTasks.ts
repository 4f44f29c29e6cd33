import { ref, watchEffect } from 'vue'
import { globalNotices, removeGlobalNotice } from '@/core/notices'
import { onPageHide, onPageShow } from '@/platform/pages'

/** Whoever sees on the page in front how a task has ended needs no notice of it. */
export function useSeenTasks(shownIds: () => readonly string[]): void {
  const isInFront = ref(false)
  onPageShow(() => (isInFront.value = true))
  onPageHide(() => (isInFront.value = false))
  watchEffect(() => {
    if (!isInFront.value || !globalNotices.value.length) return
    const ids = shownIds()
    globalNotices.value.filter(({ id }) => ids.includes(String(id))).forEach(removeGlobalNotice)
  })
}
