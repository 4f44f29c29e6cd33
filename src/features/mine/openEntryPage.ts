import { goHomeTab, LONG_CONVERSATION_PAGE } from '@/core/navigation'
import { runPendingCreditVerifyPrompt } from '@/features/creditPrompt/creditPrompt'
import { openPage, relaunch } from '@/platform/pages'

/** Takes a freshly signed-in user into the app, and then looks at the credit file if the sign-in asked for that. */
export function openEntryPageAfterLogin(): void {
  if (relaunch(LONG_CONVERSATION_PAGE) || openPage(LONG_CONVERSATION_PAGE)) runPendingCreditVerifyPrompt()
  else goHomeTab()
}
