import { ref } from 'vue'
import { storage } from '@/platform/storage'
import { dataOf, fieldsOf, firstOf, numberOf, textOf, type Fields } from './answer'

/** Counts every change of the stored session, so that what is computed from `session` follows it. */
const changes = ref(0)
export const sessionChanged = (): void => void changes.value++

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
    sessionChanged()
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
}

/** The key under which the phone keeps something for the account that is signed in. It outlives the session. */
export const ownKey = (name: string): string => `kept:${name}:${session.accountId}`

export const isLoggedIn = (): boolean => read('authToken', 'satoken', 'token') !== ''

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
