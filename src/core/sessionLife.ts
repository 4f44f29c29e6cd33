import { appState } from '@/platform/app'
import { isLocalFile } from '@/platform/files/local'
import { largeStorage } from '@/platform/largeStorage'
import { pause } from '@/platform/pause'
import { storage } from '@/platform/storage'
import { fieldsOf, textOf } from './answer'
import { ONBOARDING_KEY } from './onboarding'
import { accountIdOf, isLoggedIn, session, sessionChanged, tokensOf } from './session'

/** What outlives any number of sessions on this phone, beside all that is stored under a key with one of the prefixes below. */
export const SESSION_KEEP_KEYS: readonly string[] = [
  'QZ_LOCALE',
  ONBOARDING_KEY,
  'hasSeenWelcome',
  'deviceInfo',
  'deviceBrand',
  'pushClientId',
  'qz_iap_pending_finish_txid',
  'quorvaneNewUserGuideInstallLoggedIn_v1',
  'quorvaneNewUserGuideCompleted_v1',
]

/** Keys of the platform layer itself, and of whatever says by its name that it must not go with the session. */
export const KIT_STORAGE_PREFIXES: readonly string[] = ['platform:', 'kept:']

// The list of chats comes again from the server.
storage.mayDrop('conversationList')

// Older versions stored these without the prefix.
for (const key of ['unsentMessages', 'unsentQuestions', 'paymentClaims', 'creditReports', 'qz_iap_pending_finish_more']) {
  const value = storage.get(key)
  if (value !== undefined && storage.set(`kept:${key}`, value)) storage.remove(key)
}

export const AUTH_STORAGE_KEYS: readonly string[] = [
  'authToken',
  'satoken',
  'refreshToken',
  'token',
  'TOKEN',
  'tokenName',
  'clientInfo',
  'im',
  'imConfig',
  'zhaopintoken',
  'zhaopinrole',
]

type Listener = () => void
const startListeners = new Set<Listener>()
const endListeners = new Set<Listener>()
const farewellListeners = new Set<Listener>()

/** Runs whenever a sign-in answer was stored, also over an older session. */
export const onSessionStart = (listener: Listener): void => void startListeners.add(listener)

/** Whoever keeps state of the signed-in user forgets it here, so that nothing reaches the next account. */
export const onSessionEnd = (listener: Listener): void => void endListeners.add(listener)

/** What waited for the last user can go: they have signed out, or somebody else has signed in after their session had run out. */
export const onOtherUser = (listener: Listener): void => void farewellListeners.add(listener)

/** Whose session has run out here since the app was started; empty again once they have signed out, or somebody has signed in. */
let formerId = ''

/** Nobody is waited for any more: what is written from now on is the next user's. */
export function forgetFormerUser(): void {
  const isOther = !['', session.accountId].includes(formerId)
  formerId = ''
  if (isOther) tell(farewellListeners)
}

/** How long another window takes to store or remove all of a session. */
const SETTLING_MS = 100

/**
 * Other windows of the browser have the same session: it ends here when it ends there, so that nothing of the user is stored for the
 * next one, and begins here when it begins there. `giveWay` runs when that is somebody else's: what is open here is not theirs.
 */
export function followOtherWindows(giveWay: Listener): void {
  let { accountId } = session
  for (const listeners of [startListeners, endListeners]) listeners.add(() => ({ accountId } = session))
  async function follow() {
    await pause(SETTLING_MS)
    if (accountId === session.accountId) return
    if (accountId) {
      formerId = accountId
      tell(endListeners)
    }
    if (!session.accountId) return
    if (!['', session.accountId].includes(formerId)) return giveWay()
    forgetFormerUser()
    tell(startListeners)
  }
  storage.onForeignChange('clientInfo', follow)
  // A window that the browser had put to sleep has heard of nothing.
  appState.on('show', follow)
}

function tell(listeners: Set<Listener>) {
  sessionChanged()
  for (const listener of listeners) {
    try {
      listener()
    } catch (error) {
      reportError(error)
    }
  }
}

/** Removes all that the app stored but the keep-list, and files: a page that stays open, or a message to be sent, may hold them. */
export function clearSessionStorage(): void {
  const survives = (key: string) => SESSION_KEEP_KEYS.includes(key) || KIT_STORAGE_PREFIXES.some(prefix => key.startsWith(prefix))
  // A store that does not tell its keys still forgets the session.
  for (const key of [...storage.keys(), ...AUTH_STORAGE_KEYS]) if (!survives(key)) storage.remove(key)
  void largeStorage.removeAll(key => !isLocalFile(key))
}

/** The whole clean-up: stored keys, then everything that other modules hold of the user. It does not navigate. */
export function clearSessionState(): void {
  formerId = session.accountId || formerId
  clearSessionStorage()
  tell(endListeners)
}

/**
 * Whether an answer opens a session for somebody else than the last user. Pages stay open after a session has expired, and what is
 * written there is that user's.
 */
function changesAccount(answer: unknown): boolean {
  const record = storage.get('clientInfo')
  const accountId = accountIdOf(answer)
  if (record) return accountId !== '' && accountId !== accountIdOf(record)
  return isLoggedIn() || !['', accountId].includes(formerId)
}

/** Keeps what a sign-in answer brings and hands it on. One without a token opens no session and passes untouched. */
export function saveLoginTokens<T>(answer: T): T {
  const { token, tokenName, refreshToken } = tokensOf(answer)
  if (!token) return answer
  if (changesAccount(answer)) clearSessionState()

  const { im, zhaopintoken, zhaopinrole } = fieldsOf(answer)
  const brought = {
    authToken: token,
    satoken: token,
    token,
    TOKEN: token,
    tokenName,
    refreshToken,
    im,
    zhaopintoken: textOf(zhaopintoken),
    zhaopinrole: textOf(zhaopinrole),
    // An answer that only renews the tokens names no account.
    clientInfo: accountIdOf(answer) || !storage.get('clientInfo') ? answer : undefined,
  }
  for (const [key, value] of Object.entries(brought)) if (value) storage.set(key, value)
  forgetFormerUser()
  tell(startListeners)
  return answer
}
