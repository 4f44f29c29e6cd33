import { ref } from 'vue'
import { appState } from '@/platform/app'
import { isLocalFile } from '@/platform/files/local'
import { TransportError } from '@/platform/http'
import { largeStorage } from '@/platform/largeStorage'
import { pause } from '@/platform/pause'
import { storage } from '@/platform/storage'
import { dataOf, fieldsOf, firstOf, numberOf, rowsOf, textOf, type Fields } from './answer'
import { ONBOARDING_KEY } from './onboarding'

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

/** Counts every change of the stored session, so that what is computed from `session` follows it. */
const changes = ref(0)
const read = (...keys: string[]): string => {
  void changes.value
  return textOf(...keys.map(key => storage.get(key)))
}

/** The stored sign-in answer and the records inside it that may hold the same fields. */
function signInRecords(answer: unknown = storage.get('clientInfo')): Record<'top' | 'data' | 'inner' | 'innerData', Fields> {
  const top = fieldsOf(answer)
  const data = fieldsOf(top.data)
  return { top, data, inner: fieldsOf(top.clientInfo), innerData: fieldsOf(data.clientInfo) }
}

/** The account id that a sign-in answer names, empty when it names none. */
export function accountIdOf(answer: unknown): string {
  const { top, data, inner, innerData } = signInRecords(answer)
  const byName = firstOf(top.clientAccountId, data.clientAccountId, inner.clientAccountId, innerData.clientAccountId)
  return textOf(byName, top.id, data.id, top.userId, data.userId, inner.id, innerData.id, fieldsOf(top.saTokenInfo).loginId)
}

/**
 * The signed-in user, read from storage at every access: nothing caches a token, and a new sign-in counts from the next
 * line on. Texts are empty when nobody is signed in.
 */
export const session = {
  get token(): string {
    return read('authToken', 'satoken', 'token', 'TOKEN')
  },
  /** The header that carries the token. */
  get tokenName(): string {
    return read('tokenName') || 'satoken'
  },
  get refreshToken(): string {
    return read('refreshToken')
  },
  /** Whose session has run out here since the app was started; empty again once somebody has signed in. */
  formerId: '',
  get accountId(): string {
    void changes.value
    return accountIdOf(storage.get('clientInfo'))
  },
  /** The id of the client record that belongs to the account; a few services ask for it. */
  get clientId(): string {
    void changes.value
    const { data, inner, innerData } = signInRecords()
    return textOf(inner.id, innerData.id, data.id) || this.accountId
  },
  get userName(): string {
    void changes.value
    const { top, inner, innerData } = signInRecords()
    return textOf(inner.userName, inner.username, innerData.userName, innerData.username, top.userName)
  },
  /** The number that the user signs in with. */
  get phone(): string {
    void changes.value
    const { top, inner } = signInRecords()
    return textOf(top.phone, top.mobile, inner.phone, inner.mobile, inner.username)
  },
  set phone(phone) {
    storage.set('clientInfo', { ...signInRecords().top, phone })
    changes.value++
  },
  /** How long the AI secretary waits before it may speak by itself. */
  get secretarySeconds(): number {
    void changes.value
    const { top, data, inner, innerData } = signInRecords()
    const seconds = numberOf(firstOf(inner.seconds, innerData.seconds, data.seconds, top.seconds))
    return seconds > 0 ? seconds : 6
  },
  get recruitmentToken(): string {
    return read('zhaopintoken') || textOf(signInRecords().top.zhaopintoken)
  },
  get identities(): Fields[] {
    void changes.value
    const { top, data } = signInRecords()
    return rowsOf(firstOf(top.identityList, data.identityList))
  },
}

/** Marks one of the stored identities as the one in use: `currentSelected` is 0 there and 1 everywhere else. */
export function markIdentityInUse({ identityId, identityType }: { identityId: unknown; identityType: unknown }): void {
  const { top, data } = signInRecords()
  for (const record of [top, data]) {
    if (!Array.isArray(record.identityList)) continue
    record.identityList = record.identityList.map(fieldsOf).map(entry => ({
      ...entry,
      currentSelected: textOf(entry.identityId) === textOf(identityId) && entry.identityType === identityType ? 0 : 1,
    }))
    storage.set('clientInfo', top)
  }
  changes.value++
}

/** What was asked for, or begun, belongs to somebody who is no longer signed in here. Nobody is told of it. */
export class AskerGone extends TransportError {
  constructor() {
    super('request:fail asker gone')
  }
}

/** Remembers who is signed in. The answer throws once they no longer are; what a visitor has begun goes on. */
export function forThisAccount(): () => void {
  const { accountId } = session
  return () => {
    if (accountId && accountId !== session.accountId) throw new AskerGone()
  }
}

/** The same for what the server takes for whomever the account acts as: a person, or somebody of a company. */
export function forThisIdentity(): () => void {
  const checkAccount = forThisAccount()
  const inUse = () => {
    const { identityType, identityId } = fieldsOf(storage.get('currentIdentity'))
    return textOf(identityId) && `${textOf(identityType)} ${textOf(identityId)}`
  }
  const own = inUse()
  return () => {
    checkAccount()
    if (own && own !== inUse()) throw new AskerGone()
  }
}

/** The key under which the phone keeps something for the account that is signed in. It outlives the session. */
export const ownKey = (name: string): string => `kept:${name}:${session.accountId}`

export const isLoggedIn = (): boolean => read('authToken', 'satoken', 'token') !== ''

type Listener = () => void
const startListeners = new Set<Listener>()
const endListeners = new Set<Listener>()

/** Runs whenever a sign-in answer was stored, also over an older session. */
export const onSessionStart = (listener: Listener): void => void startListeners.add(listener)

/** Whoever keeps state of the signed-in user forgets it here, so that nothing reaches the next account. */
export const onSessionEnd = (listener: Listener): void => void endListeners.add(listener)

/** Runs when somebody else has signed in than the user whose session ended last: what waited for that one can go. */
export const onOtherUser = (listener: Listener): void =>
  onSessionStart(() => ['', session.accountId].includes(session.formerId) || listener())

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
      session.formerId = accountId
      tell(endListeners)
    }
    if (!session.accountId) return
    if (!['', session.accountId].includes(session.formerId)) return giveWay()
    tell(startListeners)
    session.formerId = ''
  }
  storage.onForeignChange('clientInfo', follow)
  // A window that the browser had put to sleep has heard of nothing.
  appState.on('show', follow)
}

function tell(listeners: Set<Listener>) {
  changes.value++
  for (const listener of listeners) {
    try {
      listener()
    } catch (error) {
      reportError(error)
    }
  }
}

/** The tokens that a sign-in answer brings, under whichever names. */
export function tokensOf(answer: unknown): { token: string; tokenName: string; refreshToken: string } {
  const { top, data } = signInRecords(answer)
  const info = fieldsOf(top.saTokenInfo)
  return {
    token: textOf(top.satoken, info.tokenValue, top.token, data.token, top.access_token),
    tokenName: textOf(info.tokenName) || 'satoken',
    refreshToken: textOf(top.refreshToken, top.refresh_token, data.refreshToken, data.refresh_token),
  }
}

/** Whether a sign-in answer is the first of its account. */
export const isFirstLogin = (answer: unknown): boolean =>
  [fieldsOf(answer), dataOf(answer)].some(record => record.isFirstLogin === true)

/** Removes all that the app stored but the keep-list, and files: a page that stays open, or a message to be sent, may hold them. */
export function clearSessionStorage(): void {
  const survives = (key: string) => SESSION_KEEP_KEYS.includes(key) || KIT_STORAGE_PREFIXES.some(prefix => key.startsWith(prefix))
  // A store that does not tell its keys still forgets the session.
  for (const key of [...storage.keys(), ...AUTH_STORAGE_KEYS]) if (!survives(key)) storage.remove(key)
  void largeStorage.removeAll(key => !isLocalFile(key))
}

/** The whole clean-up: stored keys, then everything that other modules hold of the user. It does not navigate. */
export function clearSessionState(): void {
  session.formerId = session.accountId || session.formerId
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
  return isLoggedIn() || !['', accountId].includes(session.formerId)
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
  tell(startListeners)
  session.formerId = ''
  return answer
}
