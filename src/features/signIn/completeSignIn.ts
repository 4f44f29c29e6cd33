import { pushInviteSuccess, savePushClientId } from '@/api/account'
import { accountIdentitiesOf, getMineIdentityItems, type AccountIdentity } from '@/api/identity'
import { savePendingLoginDestination, trackLoginDestination, type LoginAttemptIds } from '@/core/analytics'
import { fieldsOf, numberOf, textOf } from '@/core/answer'
import { startNewUserGuide } from '@/core/newUserGuide'
import { accountIdOf, isFirstLogin, saveLoginTokens, tokensOf } from '@/core/session'
import { requestCreditVerifyPromptCheck } from '@/features/creditPrompt/creditPrompt'
import { openEntryPageAfterLogin } from '@/features/mine/openEntryPage'
import { relaunch } from '@/platform/pages'
import { pause } from '@/platform/pause'
import { storage } from '@/platform/storage'

/** How long the landing waits for requests that it could do without. */
const PATIENCE_MS = 3000

/** Older names of the stored token, which parts of the app still read. */
const OLDER_TOKEN_KEYS = ['satoken', 'token', 'TOKEN']

interface Way {
  /** Its request has stored no tokens yet, and an older session goes even if it was the same account's. */
  startsAfresh?: boolean
  tokenKeys: readonly string[]
  /** Keeps the token and role of the recruitment service. */
  recruitment?: boolean
  /** Lets the home tab greet the user. */
  homeTabFlags?: boolean
  /** To whom the phone's push messages belong, and what else the server learns of the phone. */
  pushOwner: (answer: unknown) => [accountId: string, deviceBrand: string]
}

const anyAccountId = (answer: unknown): [string, string] => [accountIdOf(answer), textOf(storage.get('deviceBrand'))]

/** What the ways into the app keep of one and the same answer. */
const WAYS = {
  signIn: { tokenKeys: OLDER_TOKEN_KEYS, recruitment: true, homeTabFlags: true, pushOwner: anyAccountId },
  phoneBinding: { tokenKeys: [], recruitment: true, homeTabFlags: true, pushOwner: anyAccountId },
  /** An outside account was bound to the account that is signed in already. */
  accountBinding: { tokenKeys: [], recruitment: true, pushOwner: anyAccountId },
  registration: {
    startsAfresh: true,
    tokenKeys: OLDER_TOKEN_KEYS,
    pushOwner: answer => [textOf(fieldsOf(answer).clientAccountId), ''],
  },
} satisfies Record<string, Way>

export interface SignInOptions {
  way: keyof typeof WAYS
  /** What a new account registered with; `userInfo` keeps it. */
  registration?: { phone: string; invitationCode: string; channelH5Code?: string }
  /** The account that invited a new one. */
  inviterId?: string
  /** The attempt whose way into the app is followed. */
  attempt?: LoginAttemptIds
  /** Shows the chooser to a user of several identities; whoever shows it opens the entry page after the choice. */
  chooseIdentity?: (identities: AccountIdentity[]) => void
  /** Runs once all is stored; the landing waits for it. */
  greet?: () => Promise<unknown>
  /** The page goes on by itself. */
  stays?: boolean
}

/**
 * Stores what a successful answer brings and takes the user into the app. False, with nothing done, for an answer that
 * opens no session.
 */
export async function completeSignIn(answer: unknown, options: SignInOptions): Promise<boolean> {
  const way: Way = WAYS[options.way]
  const { token } = tokensOf(answer)
  if (!token && !(options.way === 'accountBinding' && accountIdOf(answer))) return false

  store(answer, way, options.registration)
  await Promise.race([
    pause(PATIENCE_MS),
    Promise.allSettled([tellInviter(options.inviterId), bindPushClient(way.pushOwner(answer))]),
  ])
  await options.greet?.()
  if (options.way !== 'accountBinding') await land(answer, options)
  return true
}

function store(answer: unknown, way: Way, registration: SignInOptions['registration']): void {
  if (way.startsAfresh) {
    storage.remove('clientInfo')
    saveLoginTokens(answer)
  }
  for (const key of way.tokenKeys) storage.set(key, tokensOf(answer).token)

  const { data, im, zhaopintoken, zhaopinrole } = fieldsOf(answer)
  if (registration) {
    const { phone, ...codes } = registration
    storage.set('userInfo', { username: phone, phone, registerTime: new Date().toISOString(), ...codes, ...fieldsOf(data) })
  }
  storage.set('clientInfo', answer)
  if (im) storage.set('im', im)
  if (way.recruitment && textOf(zhaopintoken)) storage.set('zhaopintoken', zhaopintoken)
  if (way.recruitment && textOf(zhaopinrole)) storage.set('zhaopinrole', textOf(zhaopinrole))
  if (way.homeTabFlags) for (const flag of ['needMarketingRedirect', 'needShowSeedUserModal']) storage.set(flag, true)
}

const tellInviter = async (inviterId?: string) => inviterId && pushInviteSuccess(inviterId)

async function bindPushClient([accountId, deviceBrand]: [string, string]): Promise<void> {
  const clientId = textOf(storage.get('pushClientId'))
  const userId = numberOf(accountId, NaN)
  if (clientId && Number.isFinite(userId)) await savePushClientId(userId, clientId, deviceBrand)
}

async function land(answer: unknown, { registration, attempt, chooseIdentity, stays }: SignInOptions): Promise<void> {
  requestCreditVerifyPromptCheck()
  startNewUserGuide(answer)
  if (stays) return

  if (isFirstLogin(answer)) {
    savePendingLoginDestination(attempt, 'PERSON_IDENTITY_SETUP')
    relaunch('/packageAuth/guideProfile/guideProfile')
    return
  }

  const identities = accountIdentitiesOf(answer)
  if (chooseIdentity && identities.length > 1) {
    chooseIdentity(identities)
    trackLoginDestination(attempt, 'IDENTITY_SELECTOR')
    return
  }

  const hasItems = await Promise.race([
    pause(PATIENCE_MS),
    getMineIdentityItems().then(
      () => true,
      () => false,
    ),
  ])
  if (registration) storage.set('needShowSeedUserModal', true)
  if (registration && hasItems === false) {
    relaunch('/packageSettings/my/Identity/addIdentity?fromGuide=true')
    return
  }
  savePendingLoginDestination(attempt, 'HOME')
  openEntryPageAfterLogin()
}
