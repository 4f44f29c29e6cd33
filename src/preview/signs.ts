/** Ticks, boxes and bullets are letters of fonts that phones lack. */
const SIGNS: Record<string, string> = {
  '\uF0FE': '☑',
  '\uF052': '☑',
  '\uF0FD': '☒',
  '\uF0A8': '□',
  '\uF06F': '□',
  '\uF0A3': '□',
  '\uF0FC': '✓',
  '\uF0FB': '✗',
  '\uF0B7': '•',
  '\uF06C': '●',
  '\uF06E': '■',
  '\uF0A7': '▪',
  '\uF075': '◆',
  '\uF076': '❖',
  '\uF0D8': '➢',
  '\uF028': '☎',
  '\uF02A': '✉',
  '\uF0E0': '→',
}
/** The font "Symbol" has others in the same places: "≤" where "Wingdings" has a box. */
const MATHS: Record<string, string> = {}
for (const [first, signs] of [
  [0xf020, ' !∀#∃%&∋()∗+,−./0123456789:;<=>?≅ΑΒΧΔΕΦΓΗΙϑΚΛΜΝΟΠΘΡΣΤΥςΩΞΨΖ[∴]⊥_‾αβχδεφγηιϕκλμνοπθρστυϖωξψζ{|}∼'],
  [0xf0a3, '≤⁄∞'],
  [0xf0b0, '°±″≥×∝∂•÷≠≡≈'],
] as const)
  for (const [i, sign] of [...signs].entries()) MATHS[String.fromCharCode(first + i)] = sign

const isSymbolFont = (font: string) => /^"?Symbol\b/.test(font)

/** The same text in letters that every phone has. */
export const withKnownSigns = (text: string, font: string): string =>
  text.replace(/[\uF000-\uF0FF]/g, sign => (isSymbolFont(font) ? MATHS : SIGNS)[sign] ?? sign)

/** The sign before the lines of a list, which office programs also name by the plain letter behind it. */
export function bulletOf(letter: string, font = 'Wingdings'): string {
  const sign = letter < '\u0100' ? String.fromCharCode(0xf000 + letter.charCodeAt(0)) : letter
  return (isSymbolFont(font) ? MATHS : SIGNS)[sign] ?? '•'
}
