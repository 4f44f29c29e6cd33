import { watch } from 'vue'
import { isLoggedIn } from '@/core/session'
import { ensureImLogin, returnToIm } from '@/im/login'
import { imService } from '@/im/service'
import { confirm } from '@/platform/feedback'
import { goBack, isShown, onPageShow, usePage } from '@/platform/pages'
import { pause } from '@/platform/pause'

const RETRY_MS = 2000
const LONGEST_RETRY_MS = 16_000

/** Whoever goes on here ends the chats on the other phone. */
const SIGNED_IN_ELSEWHERE = {
  title: '您的账号已在其他设备登录',
  text: '聊天同时只能在一台设备上进行，要在这台设备上继续吗？',
  confirmText: '在此继续',
  cancelText: '返回',
}

/**
 * While somebody looks at the talk, it tries to get there and to stay connected. `state.troubled` says that it takes longer than it
 * should.
 */
export function useConnection(state: { loaded: boolean; troubled: boolean }, loadNewest: () => Promise<void>): void {
  const page = usePage()
  const isThere = () => imService.isReady && state.loaded

  let isTrying = false
  async function connect() {
    if (isTrying) return
    isTrying = true
    const patience = setTimeout(() => (state.troubled = true), RETRY_MS)
    for (let wait = RETRY_MS; isShown(page) && isLoggedIn() && !isThere(); wait = Math.min(wait * 2, LONGEST_RETRY_MS)) {
      if (imService.checkKickedOut()) {
        const stays = await confirm(SIGNED_IN_ELSEWHERE)
        if (stays === false) goBack()
        if (!stays) break
        await returnToIm()
      }
      if (imService.isReady) await loadNewest()
      else if (!imService.isReconnecting) await ensureImLogin()
      if (!isThere()) await pause(wait)
    }
    clearTimeout(patience)
    if (!isLoggedIn()) state.troubled = false
    isTrying = false
  }

  onPageShow(() => void connect())
  watch(
    () => imService.isReady,
    isReady => void (isReady ? loadNewest() : connect()),
    { immediate: true },
  )
}
