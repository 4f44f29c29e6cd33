import { LOGIN_PAGE } from '@/core/navigation'
import { clearSessionState } from '@/core/session'
import { imService } from '@/im/service'
import { relaunch } from '@/platform/pages'

/** Ends the session on this phone and everything that belongs to it, and leads to the sign-in page. */
export async function signOut(): Promise<void> {
  await imService.logout().catch(() => undefined)
  clearSessionState()
  relaunch(LOGIN_PAGE)
}
