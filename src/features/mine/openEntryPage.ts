import { LONG_CONVERSATION_PAGE } from '@/core/navigation'
import { runPendingCreditVerifyPrompt } from '@/features/companies/creditFile/creditPrompt'
import { relaunch } from '@/platform/pages'

/** Takes a freshly signed-in user into the app, and then looks at the credit file if the sign-in asked for that. */
export function openEntryPageAfterLogin(): void {
  relaunch(LONG_CONVERSATION_PAGE)
  runPendingCreditVerifyPrompt()
}
