/** A resident's identity number. Whether the day exists and the check digit is right is for the server to say. */
export const isIdNumber = (text: string): boolean =>
  /^[1-9]\d{5}(?:18|19|20)\d{2}(?:0[1-9]|1[0-2])(?:0[1-9]|[12]\d|3[01])\d{3}[\dXx]$/.test(text)

/** An identity number as it is typed or pasted: without the blanks that people write between its parts. */
export const idCharacters = (text: string): string => text.normalize('NFKC').replace(/\s/g, '')
