/** A resident's identity number. Whether the day exists and the check digit is right is for the server to say. */
export const isIdNumber = (text: string): boolean =>
  /^[1-9]\d{5}(?:18|19|20)\d{2}(?:0[1-9]|1[0-2])(?:0[1-9]|[12]\d|3[01])\d{3}[\dXx]$/.test(text)

/** Leaves this many characters at either end. */
function mask(text: string, before: number, after: number): string {
  const characters = [...text]
  return characters.map((character, i) => (i < before || i >= characters.length - after ? character : '*')).join('')
}

export const maskName = (name: string): string => mask(name, 0, 1)
export const maskIdNumber = (number: string): string => mask(number, 1, 1)
