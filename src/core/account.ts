import { isOk, fieldsOf, isRecord, numberOf } from './answer'
import { httpGet } from './request'
import { clearSessionState, isLoggedIn, session } from './session'

const CLIENT_INFO = '/client/login/clientInfo'

/** How the session stands, with the member's privileges and AI quota. */
export const getClientInfo = (): Promise<unknown> => httpGet(CLIENT_INFO)

/** The same where no user has asked: a session that has expired sends nobody away from what they read. */
export const checkSession = (): Promise<unknown> => httpGet(CLIENT_INFO, undefined, { unasked: true })

/** 0 for the accounts of developers and testers. */
export function clientIsDevFlag(answer: unknown): number {
  const { isdev, data } = fieldsOf(answer)
  return isOk(answer, { zero: true }) ? numberOf(isdev ?? fieldsOf(data).isdev, 1) : 1
}

const VALIDATION_TIMEOUT_MS = 15_000
const NETWORK_WORDS = ['timeout', 'network', 'connect', 'abort', 'offline', 'failed to fetch']

const isNetworkFailure = (failure: unknown): boolean => {
  const { errMsg, message } = fieldsOf(failure)
  const text = String(errMsg ?? message ?? '').toLowerCase()
  return NETWORK_WORDS.some(word => text.includes(word))
}

/** Whether the stored session stands. Only a server that refuses it ends it; silence and server faults keep it. */
export async function validateSession(): Promise<boolean> {
  if (!isLoggedIn()) return false
  const { token } = session
  try {
    const answer = await Promise.race([
      checkSession(),
      new Promise<never>((_, reject) => setTimeout(reject, VALIDATION_TIMEOUT_MS, { errMsg: 'validateToken timeout' })),
    ])
    // No word of the server itself.
    if (!isRecord(answer)) return isLoggedIn()
    if (isOk(answer, { flags: true }) || hasContent(fieldsOf(answer).data)) return true
  } catch (failure) {
    const { statusCode, code } = fieldsOf(failure)
    if (isNetworkFailure(failure) || (statusCode !== 401 && Number(code) !== 401)) return isLoggedIn()
  }
  // Somebody may have signed in since the question was asked.
  if (token !== session.token) return isLoggedIn()
  clearSessionState()
  return false
}

const hasContent = (data: unknown): boolean => (typeof data === 'object' ? Object.keys(data ?? {}).length > 0 : !!data)
