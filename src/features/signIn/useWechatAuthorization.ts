import { onScopeDispose } from 'vue'
import { authorizeWechat } from '@/platform/native/signIn'
import { onPageHide, onPageShow } from '@/platform/pages'

/** How long WeChat may take to answer once its user is back. */
const GRACE_MS = 800

/**
 * WeChat does not tell when its user comes back without deciding. A question that stays open after the return is given up;
 * what WeChat says of it later counts for nothing.
 */
export function useWechatAuthorization() {
  let giveUp: (() => void) | undefined
  let hasLeftApp = false
  let timer: ReturnType<typeof setTimeout> | undefined

  onPageHide(() => {
    clearTimeout(timer)
    hasLeftApp = !!giveUp
  })
  onPageShow(() => {
    if (hasLeftApp) timer = setTimeout(() => giveUp?.(), GRACE_MS)
  })
  onScopeDispose(() => clearTimeout(timer))

  return {
    async authorize() {
      const abandoned = new Promise<'abandoned'>(resolve => (giveUp = () => resolve('abandoned')))
      try {
        return await Promise.race([authorizeWechat(), abandoned])
      } finally {
        clearTimeout(timer)
        giveUp = undefined
        hasLeftApp = false
      }
    },
    /** Gives up at once if the user has been to WeChat and back; false if not. */
    abandon(): boolean {
      if (hasLeftApp) giveUp?.()
      return hasLeftApp
    },
  }
}
