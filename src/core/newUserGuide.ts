import { storage } from '@/platform/storage'
import { isFirstLogin } from './session'

/** The stations of a new user's tour, in their order; each page shows its own coach marks while the tour stands there. */
export const NEW_USER_GUIDE_STAGES = Object.freeze({
  CONVERSATION: 'conversation',
  HOME: 'home',
  BENEFACTOR: 'benefactor',
  WORK: 'work',
  MY: 'my',
})
export type NewUserGuideStage = (typeof NEW_USER_GUIDE_STAGES)[keyof typeof NEW_USER_GUIDE_STAGES]

const ACTIVE_KEY = 'quorvaneNewUserGuideActive_v1'
const STAGE_KEY = 'quorvaneNewUserGuideStage_v1'
/** Both of the next outlive a sign-out. */
const COMPLETED_KEY = 'quorvaneNewUserGuideCompleted_v1'
const INSTALL_KEY = 'quorvaneNewUserGuideInstallLoggedIn_v1'

export const isNewUserGuideRunning = (): boolean => storage.get(ACTIVE_KEY) === true

function stop(): void {
  storage.remove(ACTIVE_KEY)
  storage.remove(STAGE_KEY)
}

/**
 * Decides after every sign-in whether the tour runs: always for a new account, else on the first sign-in of this
 * installation. A tour that an earlier user left running ends here.
 */
export function startNewUserGuide(answer: unknown): boolean {
  const isNewInstallation = storage.get(INSTALL_KEY) !== true && !storage.get(COMPLETED_KEY)
  storage.set(INSTALL_KEY, true)
  if (!isFirstLogin(answer) && !isNewInstallation) {
    stop()
    return false
  }
  storage.set(ACTIVE_KEY, true)
  storage.set(STAGE_KEY, NEW_USER_GUIDE_STAGES.CONVERSATION)
  return true
}

export const isNewUserGuideStage = (stage: NewUserGuideStage): boolean =>
  isNewUserGuideRunning() && storage.get(STAGE_KEY) === stage

export function setNewUserGuideStage(stage: NewUserGuideStage): void {
  if (isNewUserGuideRunning()) storage.set(STAGE_KEY, stage)
}

/** Finished or skipped: only a new account brings the tour back. */
export function completeNewUserGuide(): void {
  storage.set(COMPLETED_KEY, true)
  stop()
}

let claimed = false

/** True for the first caller in this run of the app. */
export function claimNewUserGuideOnce(): boolean {
  const isFirst = !claimed
  claimed = true
  return isFirst
}
