/** What stays of an amount as it is typed: digits and one point, never at the start. */
export function sanitizeAmountInput(text: string): string {
  const [whole = '', ...decimals] = text
    .normalize('NFKC')
    .replace(/[^\d.]/g, '')
    .split('.')
  return decimals.length ? `${whole || '0'}.${decimals.join('')}` : whole
}
