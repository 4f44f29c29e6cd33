import { ref, type Ref } from 'vue'
import { isLoggedIn } from '@/core/session'
import { checkAppUpdate } from '@/core/versionCheck'
import { onPageShow } from '@/platform/pages'

/** What every main tab does when it comes to the front. Answers whether somebody is signed in. */
export function useTabPage(): { loggedIn: Ref<boolean> } {
  const loggedIn = ref(isLoggedIn())
  onPageShow(() => {
    loggedIn.value = isLoggedIn()
    void checkAppUpdate()
  })
  return { loggedIn }
}
