/** What stays of a whole number or a code as it is typed. */
export const digitsOf = (text: string): string => text.normalize('NFKC').replace(/\D/g, '')

/** The same of an amount: digits and one point, never at the start. */
export function sanitizeAmountInput(text: string): string {
  const [whole = '', ...decimals] = text.normalize('NFKC').split('.').map(digitsOf)
  return decimals.length ? `${whole || '0'}.${decimals.join('')}` : whole
}
