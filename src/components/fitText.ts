/**
 * Leaves of what was just typed or pasted what `clean` keeps, and of that no more than `maxlength` characters: what is too much goes
 * before the cursor, which stays in its place. False for what a keyboard is still putting together and does not fit: changed now, it
 * would come twice.
 */
export function fitText(event: Event, clean: (text: string) => string = String, maxlength?: string | number): boolean {
  const input = event.target as HTMLInputElement
  const { value, selectionEnd } = input
  const whole = clean(value)
  const before = clean(value.slice(0, selectionEnd ?? value.length))
  // Some of it may only go together with what follows, such as the code of a country.
  const typed = [...(whole.startsWith(before) ? before : whole)]
  const left = [...whole].slice(typed.length)
  const kept = typed.slice(0, Math.max(0, Number(maxlength || Infinity) - left.length)).join('')
  const fitted = kept + left.join('')
  if (fitted === value) return true
  if ((event as InputEvent).isComposing) return false
  input.value = fitted
  if (selectionEnd !== null) input.setSelectionRange(kept.length, kept.length)
  return true
}
