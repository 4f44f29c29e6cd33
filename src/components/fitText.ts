/**
 * Leaves of what was just typed or pasted what `clean` keeps, and of that no more than `most` characters: what is too much goes before
 * the cursor, which stays in its place.
 */
export function fitText(input: HTMLInputElement, clean: (text: string) => string = String, most = Infinity): void {
  const { value, selectionEnd } = input
  const whole = clean(value)
  const before = clean(value.slice(0, selectionEnd ?? value.length))
  // Some of it may only go together with what follows, such as the code of a country.
  const typed = [...(whole.startsWith(before) ? before : whole)]
  const left = [...whole].slice(typed.length)
  const kept = typed.slice(0, Math.max(0, most - left.length)).join('')
  const fitted = kept + left.join('')
  if (fitted === value) return
  input.value = fitted
  if (selectionEnd !== null) input.setSelectionRange(kept.length, kept.length)
}
