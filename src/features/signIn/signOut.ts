import { LOGIN_PAGE } from '@/core/navigation'
import { clearSessionState, forgetFormerUser } from '@/core/sessionLife'
import { relaunch } from '@/platform/pages'
import { endNotifications, keepToEndNotifications } from './endNotifications'

/** Ends the session on this phone and everything that belongs to it, and leads to the sign-in page. */
export function signOut(): void {
  keepToEndNotifications()
  clearSessionState()
  endNotifications()
  relaunch(LOGIN_PAGE)
  forgetFormerUser()
}
