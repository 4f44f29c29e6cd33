import { ref, watchEffect } from 'vue'
import { globalNotices, removeGlobalNotice, type GlobalNoticeItem } from '@/core/notices'
import { onPageHide, onPageShow } from '@/platform/pages'

/** Whoever sees on the page in front what a notice tells, such as how a task has ended, needs no notice of it. */
export function useSeenNotices(isSeen: (notice: GlobalNoticeItem) => boolean): void {
  const isInFront = ref(false)
  onPageShow(() => (isInFront.value = true), { isLate: true })
  onPageHide(() => (isInFront.value = false))
  watchEffect(() => isInFront.value && globalNotices.value.filter(isSeen).forEach(removeGlobalNotice))
}
