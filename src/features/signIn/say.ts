import { translateText } from '@/i18n'
import { showToast } from '@/platform/feedback'

/** A word to whoever is signing in, below the form that they look at. */
export const say = (text: string): void => showToast({ text: translateText(text), position: 'bottom' })
