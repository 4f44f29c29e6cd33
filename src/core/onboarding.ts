import { storage } from '@/platform/storage'
import { fieldsOf, type Fields } from './answer'

export const ONBOARDING_KEY = 'onboardingState'
const COMPLETED = 'COMPLETED'

/** Whether a visitor of this phone still has the first-run slides before them. */
export const isOnboardingDue = (): boolean => storage.get(ONBOARDING_KEY) !== COMPLETED

export const completeOnboarding = (): void => void storage.set(ONBOARDING_KEY, COMPLETED)

const WIZARD_KEY = 'profileWizardOpen'

/** The phone may close the app over a new user's wizard, say for the camera; the next launch leads back there, to what it held. */
export const isWizardOpen = (): boolean => !!storage.get(WIZARD_KEY)
export const storedWizard = (): Fields => fieldsOf(storage.get(WIZARD_KEY))
export const storeWizard = (state: object): void => void storage.set(WIZARD_KEY, state)
export const closeWizard = (): void => storage.remove(WIZARD_KEY)
