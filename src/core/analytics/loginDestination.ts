import { storage } from '@/platform/storage'
import { fieldsOf, numberOf, textOf } from '../answer'
import { ANALYTICS_EVENTS } from './events'
import { analyticsTracker } from './tracker'

/** Where a sign-in leads. */
export const LOGIN_DESTINATIONS = Object.freeze({
  HOME: 'HOME',
  IDENTITY_SELECTOR: 'IDENTITY_SELECTOR',
  PERSON_IDENTITY_SETUP: 'PERSON_IDENTITY_SETUP',
  OTHER: 'OTHER',
})
export type LoginDestination = keyof typeof LOGIN_DESTINATIONS

/** One press of a sign-in button. */
export interface LoginAttemptIds {
  loginFlowId: string
  loginAttemptId: string
  loginMethod?: string
}

const PENDING_KEY = 'quorvane_analytics_pending_login_destination'
const PENDING_MS = 600_000

/** Remembers where the sign-in sends the user; the page there reports it when it shows. False when it could not be kept. */
export function savePendingLoginDestination(attempt: LoginAttemptIds | undefined, destination: LoginDestination): boolean {
  if (!attempt?.loginFlowId || !attempt.loginAttemptId || !destination) return false
  const { loginFlowId, loginAttemptId, loginMethod = '' } = attempt
  return storage.set(PENDING_KEY, { loginFlowId, loginAttemptId, loginMethod, destination, createdAt: Date.now() })
}

/** Reports the remembered destination once, when it is the expected one and still fresh. */
export function trackPendingLoginDestination(expected?: LoginDestination): string | null {
  const pending = fieldsOf(storage.get(PENDING_KEY))
  const destination = textOf(pending.destination) as LoginDestination
  if (!destination || (expected && destination !== expected)) return null
  storage.remove(PENDING_KEY)
  if (Date.now() - numberOf(pending.createdAt) > PENDING_MS) return null
  const [loginFlowId, loginAttemptId] = [textOf(pending.loginFlowId), textOf(pending.loginAttemptId)]
  return trackLoginDestination({ loginFlowId, loginAttemptId, loginMethod: textOf(pending.loginMethod) }, destination)
}

export function trackLoginDestination(attempt: LoginAttemptIds | undefined, destination: LoginDestination): string | null {
  if (!attempt?.loginFlowId || !attempt.loginAttemptId || !destination) return null
  const { loginFlowId, loginAttemptId, loginMethod = '' } = attempt
  return analyticsTracker.track(ANALYTICS_EVENTS.POST_LOGIN_DESTINATION_VIEWED, {
    loginFlowId,
    loginAttemptId,
    loginMethod,
    destination,
  })
}
