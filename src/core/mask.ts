/** Leaves this many characters at either end, for eyes that shall not read the rest. */
export function mask(text: string, before: number, after: number): string {
  const characters = [...text]
  return characters.map((character, i) => (i < before || i >= characters.length - after ? character : '*')).join('')
}
