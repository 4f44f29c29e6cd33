import { storage } from '@/platform/storage'

export const ONBOARDING_KEY = 'onboardingState'
const COMPLETED = 'COMPLETED'

/** Whether a visitor of this phone still has the first-run slides before them. */
export const isOnboardingDue = (): boolean => storage.get(ONBOARDING_KEY) !== COMPLETED

export const completeOnboarding = (): void => void storage.set(ONBOARDING_KEY, COMPLETED)
