import { decodeHtmlEntities, inlinePlainText } from './inlineMarks'

/**
 * Numbers of references go, as in "15%<sup>1</sup>": without their shape they would change the figure. Those in "m<sup>2</sup>" and
 * "10<sup>6</sup>" belong to it.
 */
export const withoutReferences = (text: string): string =>
  text.replace(/(?<![\d.])(10|2)<sup>(-?\d+)<\/sup>/gi, '$1^$2').replace(/(?<![a-z])<sup>[\d\s,，]+<\/sup>/gi, '')

const LINE_MARKS: [RegExp, string][] = [
  // Lines that are only marks: rules, and the one under the head of a table.
  [/^[ \t]*(?:([-*_])\1{2,}|\|[\s|:-]*)$\n?/gm, ''],
  // A cell of several lines stays in its row.
  [/<br *\/?>(?<=^[ \t]*\|[^\n`]*)/gim, ' '],
  [/^[ \t]*\|[ \t]*(.*?)[ \t]*\|?[ \t]*$/gm, '$1'],
  [/^[ \t]*(?:#{1,6} +|> ?|[-*+] +)/gm, ''],
]

const proseWithoutMarks = (prose: string): string =>
  inlinePlainText(
    LINE_MARKS.reduce((text, [mark, kept]) => text.replace(mark, kept), withoutReferences(decodeHtmlEntities(prose))),
  )

/** What an answer says, without its marks: to be copied, read aloud or shown as a line. "C#", "3*5" and "-5%" stay. */
export const plainTextOf = (markdown: string): string =>
  markdown
    .split(/```\w*\n?([^]*?)```/)
    .map((part, i) => (i % 2 ? decodeHtmlEntities(part) : proseWithoutMarks(part)))
    .join('')
    .trim()
