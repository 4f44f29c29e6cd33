import { pushInviteSuccess } from '@/api/account'
import { getMineIdentityItems, normalizeForceIdentityList, type AccountIdentity } from '@/api/identity'
import { savePendingLoginDestination, trackLoginDestination, type LoginAttemptIds } from '@/core/analytics'
import { fieldsOf } from '@/core/answer'
import { goOnAfterSignIn } from '@/core/navigation'
import { startNewUserGuide } from '@/core/newUserGuide'
import { storeWizard, WIZARD_PAGE } from '@/core/profileWizard'
import { isFirstLogin, tokensOf } from '@/core/session'
import { saveLoginTokens } from '@/core/sessionLife'
import { requestCreditVerifyPromptCheck } from '@/features/companies/creditFile/promptRequest'
import { currentPage, relaunch, whenInFront } from '@/platform/pages'
import { pause } from '@/platform/pause'
import { storage } from '@/platform/storage'
import { openEntryPageAfterLogin } from './openEntryPage'

/** How long the landing waits for a request that it could do without. */
const PATIENCE_MS = 3000

export interface SignInOptions {
  /** What a new account registered with; `userInfo` keeps it. */
  registration?: { phone: string; invitationCode: string; channelH5Code?: string }
  /** The account that invited a new one. */
  inviterId?: string
  /** The attempt whose way into the app is followed. */
  attempt?: LoginAttemptIds
  /** Shows the chooser to a user of several identities; whoever shows it opens the entry page after the choice. */
  chooseIdentity?: (identities: AccountIdentity[]) => void
  /** The page lands its user later. */
  stays?: boolean
}

/** Takes whoever has just signed in or registered into the app. False, with nothing done, for an answer that opens no session. */
export async function completeSignIn(answer: unknown, options: SignInOptions = {}): Promise<boolean> {
  if (!tokensOf(answer).token) return false
  const { registration, inviterId } = options
  if (registration) {
    saveLoginTokens(answer)
    const { phone, ...codes } = registration
    const registerTime = new Date().toISOString()
    storage.set('userInfo', { username: phone, phone, registerTime, ...codes, ...fieldsOf(fieldsOf(answer).data) })
  } else {
    // The home tab greets the user.
    for (const flag of ['needMarketingRedirect', 'needShowSeedUserModal']) storage.set(flag, true)
  }
  if (inviterId) pushInviteSuccess(inviterId).catch(() => undefined)
  requestCreditVerifyPromptCheck()
  startNewUserGuide(answer)
  // The phone may close the app before the wizard has come.
  if (isFirstLogin(answer)) storeWizard({})
  if (!options.stays) await landAfterSignIn(answer, options)
  return true
}

/** Leads to the wizard, the choice of an identity or the entry page. */
export async function landAfterSignIn(answer: unknown, { registration, attempt, chooseIdentity }: SignInOptions): Promise<void> {
  if (isFirstLogin(answer)) {
    savePendingLoginDestination(attempt, 'PERSON_IDENTITY_SETUP')
    goOnAfterSignIn(WIZARD_PAGE)
    return
  }

  const identities = normalizeForceIdentityList(answer)
  if (chooseIdentity && identities.length > 1) {
    chooseIdentity(identities)
    trackLoginDestination(attempt, 'IDENTITY_SELECTOR')
    return
  }

  const page = currentPage()!
  // The server expects the question at every sign-in; its answer counts only for newcomers.
  const isRefused = getMineIdentityItems().then(
    () => false,
    () => true,
  )
  const lacksIdentity = await Promise.race([isRefused, pause(PATIENCE_MS)])
  if (registration) storage.set('needShowSeedUserModal', true)
  // Whoever has gone back meanwhile is in the app already, and stays where they are.
  whenInFront(page, () => {
    if (registration && lacksIdentity) return relaunch('/packageSettings/my/Identity/addIdentity?fromGuide=true')
    savePendingLoginDestination(attempt, 'HOME')
    openEntryPageAfterLogin()
  })
}
