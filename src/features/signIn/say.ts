import { showToast } from '@/platform/feedback'

/** A word to whoever is signing in. */
export const say = (text: string): void => showToast(text)
