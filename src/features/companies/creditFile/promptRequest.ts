import { storage } from '@/platform/storage'

const REQUEST_KEY = 'needCheckCreditVerifyPrompt'

/** Asks for a search once the entry page is open. */
export const requestCreditVerifyPromptCheck = (): void => void storage.set(REQUEST_KEY, true)

/** Searches if the sign-in asked for it. What that takes comes only then. */
export async function runPendingCreditVerifyPrompt(): Promise<void> {
  if (storage.get(REQUEST_KEY) !== true) return
  const { scheduleCreditVerifyPrompt } = await import('./creditPrompt')
  storage.remove(REQUEST_KEY)
  await scheduleCreditVerifyPrompt('login')
}
