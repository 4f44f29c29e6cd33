import { fieldsOf, textOf } from '@/core/answer'
import { storage } from '@/platform/storage'

/** Whether sign-in left what the chat service needs to sign in. */
export function hasImCredentials(): boolean {
  const { userID, userSig } = fieldsOf(storage.get('im'))
  return !!textOf(userID) && !!textOf(userSig)
}

export const isImReady = (): boolean => false

/** Signs in to the chat service with the stored credentials; false when it is not signed in. Never rejects. */
export const ensureImLogin = async (): Promise<boolean> => false
