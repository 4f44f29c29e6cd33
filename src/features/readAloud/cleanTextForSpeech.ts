import { spaceOfTag } from '@/features/answers/inlineMarks'
import { plainTextOf, withoutReferences } from '@/features/answers/plainText'

/** A line that only a program reads, though no fence says so. */
const isCode = (line: string): boolean => !/[\u3400-\u9fff]/.test(line) && (line.match(/[{};=\\]|\w[(_]/g)?.length ?? 0) >= 3

/** What of an answer can be spoken: neither tags nor code, and none of its marks. */
export const cleanTextForSpeech = (text: string): string =>
  plainTextOf(
    withoutReferences(text)
      .replace(/<[a-z!/][^>]*>|[<>]/gi, tag => spaceOfTag(tag) && ' ')
      .replace(/^[ \t]*(```|~~~)[^]*?(?:^[ \t]*\1.*$|$(?![^]))/gm, '\n')
      .split('\n')
      .map(line => line.trim())
      .filter(line => line && !isCode(line))
      .join('\n'),
  )
    // Between the cells of a table.
    .replace(/ \| /g, '，')
    .replace(/[ \t]+/g, ' ')
