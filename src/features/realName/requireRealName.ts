import { reactive } from 'vue'
import { getRealName, isVerified } from '@/api/realName'
import { redirectToLogin } from '@/core/navigation'
import { isLoggedIn } from '@/core/session'
import { onSessionEnd } from '@/core/sessionLife'
import { whileLoading } from '@/core/waiting'
import { showToast } from '@/platform/feedback'

/** What `RealNameAuthPromptHost` shows. */
export const realNamePrompt = reactive({ visible: false, publishTypeName: '' })

export const closeRealNamePrompt = (): void => void (realNamePrompt.visible = false)
onSessionEnd(closeRealNamePrompt)

let checking = false

/**
 * Stands before everything that publishes. Runs the action for a user whose name is verified and resolves with true; anyone
 * else is led to sign in or to prove their name, and starts again afterwards. `publishTypeName`, already translated, says
 * what they wanted to publish.
 */
export async function requireRealNameForPublish(
  action: () => unknown,
  { publishTypeName = '' }: { publishTypeName?: string } = {},
): Promise<boolean> {
  if (!isLoggedIn()) {
    redirectToLogin()
    return false
  }
  if (checking) return false
  checking = true
  try {
    const record = await whileLoading(() => getRealName().catch(() => null))
    if (!record) {
      // Whoever has left, or waits no longer, knows.
      if (record === null) showToast('获取实名信息失败，请稍后重试')
      return false
    }
    if (!isVerified(record)) {
      Object.assign(realNamePrompt, { visible: true, publishTypeName: publishTypeName.trim() })
      return false
    }
    await action()
    return true
  } finally {
    checking = false
  }
}
