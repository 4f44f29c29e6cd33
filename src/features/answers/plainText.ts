import { decodeHtmlEntities, inlinePlainText } from './inlineMarks'

/** Numbers of references, as in "15%<sup>1</sup>", but not "m<sup>2</sup>". Without their shape they would change the figure. */
export const REFERENCES = /(?<![a-z])<sup>[\d\s,，]+<\/sup>/gi

const LINE_MARKS: [RegExp, string][] = [
  [REFERENCES, ''],
  // Lines that are only marks: rules, and the one under the head of a table.
  [/^[ \t]*(?:([-*_])\1{2,}|\|[\s|:-]*)$\n?/gm, ''],
  // A cell of several lines stays in its row.
  [/<br *\/?>(?<=^[ \t]*\|[^\n`]*)/gim, ' '],
  [/^[ \t]*\|[ \t]*(.*?)[ \t]*\|?[ \t]*$/gm, '$1'],
  [/^[ \t]*(?:#{1,6} +|> ?|[-*+] +)/gm, ''],
]

const proseWithoutMarks = (prose: string): string =>
  inlinePlainText(LINE_MARKS.reduce((text, [mark, kept]) => text.replace(mark, kept), decodeHtmlEntities(prose)))

/** What an answer says, without its marks: to be copied, read aloud or shown as a line. "C#", "3*5" and "-5%" stay. */
export const plainTextOf = (markdown: string): string =>
  markdown
    .split(/```\w*\n?([^]*?)```/)
    .map((part, i) => (i % 2 ? decodeHtmlEntities(part) : proseWithoutMarks(part)))
    .join('')
    .trim()
