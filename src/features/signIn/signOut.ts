import { savePushClientId } from '@/api/account'
import { numberOf } from '@/core/answer'
import { LOGIN_PAGE } from '@/core/navigation'
import { clearSessionState, session } from '@/core/session'
import { imService } from '@/im/service'
import { removeLocalFiles } from '@/platform/files'
import { relaunch } from '@/platform/pages'
import { within } from '@/platform/pause'
import { storage } from '@/platform/storage'

/** Nobody stays signed in because the chat service is silent. */
const PATIENCE_MS = 3000

/** Ends the session on this phone and everything that belongs to it, and leads to the sign-in page. */
export async function signOut(): Promise<void> {
  // The next one at this phone shall not read the account's notifications.
  if (storage.get('pushClientId')) savePushClientId(numberOf(session.accountId), '', '').catch(() => undefined)
  await within(PATIENCE_MS, imService.logout()).catch(() => undefined)
  clearSessionState()
  relaunch(LOGIN_PAGE)
  // Nothing of theirs is left open; what is written from now on is the next user's.
  session.formerId = ''
  void removeLocalFiles()
}
