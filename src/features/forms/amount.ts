import { isIosDevice } from '@/platform/device'

/** What stays of a whole number or a code as it is typed. */
export const digitsOf = (text: string): string => text.normalize('NFKC').replace(/\D/g, '')

/**
 * The same of an amount: digits and one point, never at the start. The number pad of an iPhone has a comma for the point where the
 * user's country writes it so, and nothing else.
 */
export function sanitizeAmountInput(text: string): string {
  const typed = text.normalize('NFKC')
  const [whole = '', ...decimals] = (isIosDevice() ? typed.replace(/,$/, '.') : typed).split('.').map(digitsOf)
  return decimals.length ? `${whole || '0'}.${decimals.join('')}` : whole
}
