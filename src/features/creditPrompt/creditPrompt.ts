import { storage } from '@/platform/storage'

const REQUEST_KEY = 'needCheckCreditVerifyPrompt'

/** Asks for a check once the entry page is open. */
export const requestCreditVerifyPromptCheck = (): void => void storage.set(REQUEST_KEY, true)

/** Whether a check was asked for; asking is answered once. */
function takeCreditVerifyPromptRequest(): boolean {
  const requested = storage.get(REQUEST_KEY) === true
  storage.remove(REQUEST_KEY)
  return requested
}

export function scheduleCreditVerifyPrompt(_reason: 'login' | 'launch-logged-in'): void {}

/** Checks once the entry page stands, when the sign-in asked for it. */
export function runPendingCreditVerifyPrompt(): void {
  if (takeCreditVerifyPromptRequest()) scheduleCreditVerifyPrompt('login')
}
