import { within } from '@/platform/pause'
import { storage } from '@/platform/storage'
import { fieldsOf, isOk, isRecord, numberOf, textOf } from './answer'
import { appEvents } from './events'
import { httpGet } from './request'
import { isLoggedIn, session } from './session'
import { clearSessionState } from './sessionLife'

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

/** Another phone may have changed whether the user hires or looks for work. Who has not chosen yet does so here. */
function followRole(role: string): void {
  if (!role || !storage.get('zhaopinrole') || textOf(storage.get('zhaopinrole')) === role) return
  storage.set('zhaopinrole', role)
  appEvents.emit('talentRoleUpdated')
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
    if (isOk(answer, { flags: true }) || hasContent(fieldsOf(answer).data)) {
      followRole(textOf(answer.zhaopinrole))
      return true
    }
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
