import { entryPage, returnToDraft } from '@/core/navigation'
import { runPendingCreditVerifyPrompt } from '@/features/companies/creditFile/promptRequest'
import { relaunch } from '@/platform/pages'

/** Takes a freshly signed-in user into the app, or back to what they were writing, and then looks at the credit file if the sign-in asked for that. */
export function openEntryPageAfterLogin(): void {
  if (!returnToDraft()) relaunch(entryPage())
  runPendingCreditVerifyPrompt().catch(() => undefined)
}
