import { storage } from '@/platform/storage'
import { fieldsOf, type Fields } from './answer'
import { ownKey } from './session'

export const WIZARD_PAGE = '/packageAuth/guideProfile/guideProfile'

/**
 * What a new user has answered so far. The phone may close the app over the wizard, say for the camera, and the session may end
 * meanwhile; whoever enters the app again is led back to it.
 */
const keyOf = () => ownKey('profileWizard')
export const isWizardOpen = (): boolean => !!storage.get(keyOf())
export const storedWizard = (): Fields => fieldsOf(storage.get(keyOf()))
export const storeWizard = (state: object): void => void storage.set(keyOf(), state)
export const closeWizard = (): void => storage.remove(keyOf())
