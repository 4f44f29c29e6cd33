/** Leaves this many characters at either end. */
function mask(text: string, before: number, after: number): string {
  const characters = [...text]
  return characters.map((character, i) => (i < before || i >= characters.length - after ? character : '*')).join('')
}

export const maskName = (name: string): string => mask(name, 0, 1)
export const maskIdNumber = (number: string): string => mask(number, 1, 1)
