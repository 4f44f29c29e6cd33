import { within } from '@/platform/pause'
import { fieldsOf, isOk, isRecord, numberOf } from './answer'
import { httpGet } from './request'
import { clearSessionState, isLoggedIn, session } from './session'

const CLIENT_INFO = '/client/login/clientInfo'

/** How the session stands, with the member's privileges and AI quota. */
export const getClientInfo = (): Promise<unknown> => httpGet(CLIENT_INFO)

/** The same where no user has asked: a session that has expired sends nobody away from what they read. */
const checkSession = (): Promise<unknown> => httpGet(CLIENT_INFO, undefined, { unasked: true })

/** 0 for the accounts of developers and testers. */
export function clientIsDevFlag(answer: unknown): number {
  const { isdev, data } = fieldsOf(answer)
  return isOk(answer, { zero: true }) ? numberOf(isdev ?? fieldsOf(data).isdev, 1) : 1
}

const VALIDATION_TIMEOUT_MS = 15_000

/** Whether the stored session stands. Only a server that refuses it ends it; silence and server faults keep it. */
export async function validateSession(): Promise<boolean> {
  if (!isLoggedIn()) return false
  const { token } = session
  try {
    const answer = await within(VALIDATION_TIMEOUT_MS, checkSession())
    // No word of the server itself.
    if (!isRecord(answer)) return isLoggedIn()
    if (isOk(answer, { flags: true }) || hasContent(fieldsOf(answer).data)) return true
  } catch (failure) {
    const { statusCode, code } = fieldsOf(failure)
    if (statusCode !== 401 && Number(code) !== 401) return isLoggedIn()
  }
  // Somebody may have signed in since the question was asked.
  if (token !== session.token) return isLoggedIn()
  clearSessionState()
  return false
}

const hasContent = (data: unknown): boolean => (typeof data === 'object' ? Object.keys(data ?? {}).length > 0 : !!data)
