import { computed, type ComputedRef } from 'vue'
import { isLoggedIn } from '@/core/session'
import { checkAppUpdate } from '@/core/versionCheck'
import { onPageShow } from '@/platform/pages'

/** What every main tab does when it comes to the front. Answers whether somebody is signed in. */
export function useTabPage(): { loggedIn: ComputedRef<boolean> } {
  onPageShow(() => void checkAppUpdate())
  return { loggedIn: computed(isLoggedIn) }
}
